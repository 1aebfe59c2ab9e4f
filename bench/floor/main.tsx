import { createRoot } from 'react-dom/client';

// A bare React page with eight cards: what any app costs on this machine at this hour.

const card = { margin: 14, padding: 20, borderRadius: 22, boxShadow: '0 6px 20px #1020331a' };

createRoot(document.getElementById('root') as HTMLElement).render(
  <main style={{ fontFamily: 'system-ui, sans-serif' }}>
    {[1, 2, 3, 4, 5, 6, 7, 8].map((number) => (
      <section key={number} style={card}>
        <h2>Card {number}</h2>
        <p>A line of text, as any card has.</p>
        <button type="button">Open</button>
      </section>
    ))}
  </main>,
);
