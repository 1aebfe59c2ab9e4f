/**
 * The form in which titles of foods and drinks are compared, on the phone and on the server: Turkish lower case, in
 * which "I" becomes "ı" and "İ" becomes "i".
 */
export const comparableTitle = (title: unknown) =>
  String(title ?? '')
    .trim()
    .toLocaleLowerCase('tr');

export const isSameTitle = (a: string, b: string) => comparableTitle(a) === comparableTitle(b);
