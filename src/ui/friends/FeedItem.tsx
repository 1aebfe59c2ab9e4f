import type { ReactNode } from 'react';
import type { FeedComment } from '../../core/clients/social.ts';
import css from './FeedItem.module.css';
import { UserText } from './UserText.tsx';

interface FeedItemProps {
  /** Left out in a list of the user's own entries. */
  author?: string;
  /** The formatted time or date. */
  when: string;
  /** What was done, in the reader's language. */
  sentence: string;
  /** Points, likes and comments in one line. */
  meta: string;
  comments: FeedComment[];
  /** At the right of the first line: a badge. */
  aside?: ReactNode;
  /** Under the comments: the like button and the comment field. */
  children?: ReactNode;
}

/** One entry of the feed. It belongs in a `SectionCard`. */
export function FeedItem({ author, when, sentence, meta, comments, aside, children }: FeedItemProps) {
  return (
    <article className={css.item}>
      <div className={css.head}>
        {author && (
          <span className={css.initial} aria-hidden="true">
            {[...author.trim()][0]}
          </span>
        )}
        <div className={css.who}>
          {author && (
            <h2 className={css.author}>
              <UserText>{author}</UserText>
            </h2>
          )}
          <p className={css.quiet}>{when}</p>
        </div>
        {aside}
      </div>
      <div>
        <p className={css.sentence}>{sentence}</p>
        <p className={css.quiet}>{meta}</p>
      </div>
      {comments.length > 0 && (
        <ul className={css.comments}>
          {comments.map(({ id, user_name, comment }) => (
            <li key={id}>
              <strong>
                <UserText>{user_name}</UserText>:
              </strong>{' '}
              <UserText>{comment}</UserText>
            </li>
          ))}
        </ul>
      )}
      {children}
    </article>
  );
}
