// The first Intl call for a date, a number or a name blocks until the browser has loaded the rules of
// all languages. All threads of a page share them, so this one asks for each kind while the app is still starting.
const now = new Date();
new Intl.DateTimeFormat('en', { day: 'numeric', month: 'long' }).format(now);
new Intl.NumberFormat('en').format(0);
new Intl.DisplayNames('en', { type: 'region' }).of('TR');
new Intl.Collator('en').compare('a', 'b');
close();
