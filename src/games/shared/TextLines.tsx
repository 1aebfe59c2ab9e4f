import css from './TextLines.module.css';

/** Short sentences one under the other: rules, the figures of a result. */
export function TextLines({ lines }: { lines: string[] }) {
  return (
    <ul className={css.lines}>
      {lines.map((line) => (
        <li key={line}>{line}</li>
      ))}
    </ul>
  );
}
