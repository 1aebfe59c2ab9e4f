import { useTranslation } from 'react-i18next';
import css from './AvatarPicker.module.css';
import { AVATAR_OPTIONS, type AvatarOption } from './avatars.ts';

interface AvatarPickerProps {
  /** The spoken name of the choice. */
  label: string;
  selected: AvatarOption;
  onSelect: (avatar: AvatarOption) => void;
}

/** Two to a row. A tap chooses at once. */
export function AvatarPicker({ label, selected, onSelect }: AvatarPickerProps) {
  const { t } = useTranslation();
  return (
    <fieldset className={css.grid} aria-label={label}>
      {AVATAR_OPTIONS.map((avatar) => (
        <button
          key={avatar.id}
          type="button"
          className={css.avatar}
          aria-pressed={avatar === selected}
          onClick={() => onSelect(avatar)}
        >
          <span className={css.emoji} aria-hidden="true">
            {avatar.emoji}
          </span>
          <span className={css.label}>{t(avatar.labelKey)}</span>
        </button>
      ))}
    </fieldset>
  );
}
