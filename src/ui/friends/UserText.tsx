import css from './UserText.module.css';

/** A name, title or comment that somebody typed: it keeps its own direction, and breaks wherever it must. */
export const UserText = ({ children }: { children: string }) => <bdi className={css.text}>{children}</bdi>;

export const UserNames = ({ names }: { names: string[] }) =>
  names.map((name, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: names can repeat
    <span key={index}>
      {index > 0 && ', '}
      <UserText>{name}</UserText>
    </span>
  ));
