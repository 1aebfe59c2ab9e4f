import { clsx } from 'clsx';
import css from './StarRating.module.css';

interface StarRatingProps {
  /** The spoken name of the choice. */
  label: string;
  /** 1 to 5. */
  rating: number;
  disabled?: boolean;
  onRate: (rating: number) => void;
}

const STARS = [1, 2, 3, 4, 5];

export function StarRating({ label, rating, disabled, onRate }: StarRatingProps) {
  return (
    <fieldset className={css.stars} aria-label={label} disabled={disabled}>
      {STARS.map((star) => (
        <button
          key={star}
          type="button"
          className={clsx(css.star, star <= rating && css.full)}
          aria-label={`${star} / 5`}
          aria-pressed={star === rating}
          onClick={() => onRate(star)}
        >
          ★
        </button>
      ))}
    </fieldset>
  );
}
