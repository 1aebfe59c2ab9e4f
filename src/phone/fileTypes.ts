const TYPES = [
  { file: /\.m?js$/, type: /^(text|application)\/javascript/ },
  { file: /\.css$/, type: /^text\/css/ },
  { file: /\.wasm$/, type: /^application\/wasm/ },
  { file: /\.(png|svg|webp|jpg)$/, type: /^image\// },
  { file: /(\/|\.html)$/, type: /^text\/html/ },
  { file: /./, type: /^(?!text\/html)/ },
];

/** Whether this can be the file that was asked for. A proxy may answer with a page of its own and status 200. */
export function isAnswerFor(address: string, { status, headers }: Response): boolean {
  const { pathname } = new URL(address);
  const { type } = TYPES.find(({ file }) => file.test(pathname)) as (typeof TYPES)[number];
  return status === 200 && type.test(headers.get('Content-Type') ?? '');
}
