/*
 * Fills a whole page with a message and a single button; all texts come from the caller already
 * translated, and the caller also decides what leaving means.
 */
import { RaisedButton } from '../ui/forms/RaisedButton.tsx';
import css from '../ui/layout/MessageView.module.css';

interface NoAccessProps {
  eyebrow: string;
  title: string;
  body: string;
  action: string;
  onLeave: () => void;
}

export function NoAccess({ eyebrow, title, body, action, onLeave }: NoAccessProps) {
  return (
    <main className={css.page}>
      <div className={css.card}>
        <p className={css.eyebrow}>{eyebrow}</p>
        <h1 className={css.title}>{title}</h1>
        <p className={css.body}>{body}</p>
        <RaisedButton onClick={onLeave}>{action}</RaisedButton>
      </div>
    </main>
  );
}
