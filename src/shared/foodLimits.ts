/** What a food's record may say, in the form and on the server. It may be a whole package, such as a bag of flour. */
export const MAX_KCAL = 10_000;
/** Of each nutrient. */
export const MAX_GRAMS = 2500;
