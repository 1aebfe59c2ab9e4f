declare module 'virtual:first-texts' {
  const texts: Record<string, Record<string, string>>;
  export default texts;
}
declare module 'virtual:file-hashes' {
  /** By the file's name in the built app. */
  const hashes: Record<string, string>;
  export default hashes;
}
