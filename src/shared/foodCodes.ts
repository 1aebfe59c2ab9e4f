/** A product's own code, as opposed to a made-up key or the text of a QR code. Only these are shared. */
export const PRODUCT_CODE = /^\d{6,14}$/;

/** The `model` of the app's built-in guess and of its sample result. Neither says anything about a product. */
export const GUESS_MODEL = 'fallback-estimate';
export const SAMPLE_MODEL = 'demo-fallback';
export const isGuess = (model: string | undefined) => model === GUESS_MODEL || model === SAMPLE_MODEL;
