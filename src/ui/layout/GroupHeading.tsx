import css from './GroupHeading.module.css';

/** Stands on the page over a run of cards. */
export const GroupHeading = ({ children }: { children: string }) => <h2 className={css.heading}>{children}</h2>;
