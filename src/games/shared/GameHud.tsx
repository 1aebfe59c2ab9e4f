import css from './GameHud.module.css';

/** The counters of a running game, in one low row. */
export function GameHud({ counters }: { counters: [label: string, value: string][] }) {
  return (
    <dl className={css.hud}>
      {counters.map(([label, value]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{value}</dd>
        </div>
      ))}
    </dl>
  );
}
