import { useTranslation } from 'react-i18next';
import { UNKNOWN } from '../../core/i18n/format.ts';
import type { FriendLink, FriendLinkStatus } from '../../core/records/social/friends.ts';
import { getLocalizedCountryName } from '../../shared/countries.ts';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { useBusy } from '../hooks/useBusy.ts';
import { Badge } from '../layout/Badge.tsx';
import { ListRow, RowList } from '../layout/ListRow.tsx';
import { UserText } from './UserText.tsx';

const TONES = { active: 'success', suspended: 'warning', deleted: 'danger' } as const;
const ACTIONS: { status: FriendLinkStatus; label: string }[] = [
  { status: 'active', label: 'profileDetail.friends.activate' },
  { status: 'suspended', label: 'profileDetail.friends.suspend' },
  { status: 'deleted', label: 'profileDetail.friends.delete' },
];

const segmenter = new Intl.Segmenter();
/** The avatar is free text from another phone. */
const firstSign = (text: string) => segmenter.segment(text).containing(0)?.segment;

interface FriendRowsProps {
  links: FriendLink[];
  onChange: (link: FriendLink, status: FriendLinkStatus) => Promise<unknown>;
}

/** Friends of every status, each with buttons for the two other ones. One change runs at a time. */
export function FriendRows({ links, onChange }: FriendRowsProps) {
  const { t, i18n } = useTranslation();
  const { isBusy, run } = useBusy();
  return (
    <RowList>
      {links.map((link) => {
        const country = link.friendCountry && getLocalizedCountryName(link.friendCountry, i18n.language);
        return (
          <ListRow
            key={link.friendUserId}
            picture={<span aria-hidden="true">{firstSign(link.friendAvatarEmoji || '🙂')}</span>}
            title={
              <>
                <UserText>{link.friendName}</UserText>{' '}
                <Badge tone={TONES[link.status]}>{t(`profileDetail.friends.status.${link.status}`)}</Badge>
              </>
            }
            line={<UserText>{[country, link.friendEmail].filter(Boolean).join(' • ') || UNKNOWN}</UserText>}
          >
            {ACTIONS.filter(({ status }) => status !== link.status).map(({ status, label }) => (
              <RaisedButton
                key={status}
                small
                look="soft"
                tone="light"
                aria-label={`${t(label)}: ${link.friendName}`}
                disabled={isBusy}
                onClick={() => run(() => onChange(link, status))}
              >
                {t(label)}
              </RaisedButton>
            ))}
          </ListRow>
        );
      })}
    </RowList>
  );
}
