/** A product's own code, as opposed to a made-up key or the text of a QR code. Only these are shared. */
export const PRODUCT_CODE = /^\d{6,14}$/;

/** A code in the form in which it is compared: "869 0504 030012" as it stands on many packages has blanks. */
export function withoutBlanks(code: unknown): string {
  const typed = String(code ?? '').trim();
  const digits = typed.replace(/[\s\p{Cf}-]/gu, '');
  return /^\d+$/.test(digits) ? digits : typed;
}

/** The `model` of the app's built-in guess and of its sample result. Neither says anything about a product. */
export const GUESS_MODEL = 'fallback-estimate';
export const SAMPLE_MODEL = 'demo-fallback';
export const isGuess = (model: string | undefined) => model === GUESS_MODEL || model === SAMPLE_MODEL;
