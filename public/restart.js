// Runs beside the app's first code and needs none of it. When some of that has not arrived whole, this fetches it again,
// past the browser's cache, until it has, and then opens the page anew.
const PAUSE_MS = 3000;
const MAX_RESTARTS = 3; // in a browser too old for the app it would go on for ever

async function restart() {
  const restarts = Number(sessionStorage.getItem('restarts'));
  if ('started' in document.documentElement.dataset) return sessionStorage.removeItem('restarts'); // set by `main.tsx`
  if (restarts === MAX_RESTARTS) return;
  const files = [...document.querySelectorAll('[integrity]')];
  try {
    await Promise.all(
      files.map((file) => fetch(file.src || file.href, { cache: 'reload', integrity: file.integrity })),
    );
    sessionStorage.setItem('restarts', restarts + 1);
    location.reload();
  } catch {
    setTimeout(restart, PAUSE_MS);
  }
}

if (document.readyState === 'complete') void restart();
else addEventListener('load', restart);
