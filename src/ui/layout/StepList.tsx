import css from './StepList.module.css';

/** Numbered instructions. */
export function StepList({ steps }: { steps: string[] }) {
  return (
    <ol className={css.steps}>
      {steps.map((step) => (
        <li key={step}>{step}</li>
      ))}
    </ol>
  );
}
