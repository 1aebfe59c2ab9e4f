/*
 * Lets an administrator find members and delete, ban or suspend them. One search text drives both
 * lists: the short one under the search field, present only while there is a query, and the full
 * one below the panel's other cards. The field follows the keys at once, while the filtering works
 * on a deferred copy of the text. Both lists share one moderation state, and pressing a name opens
 * the member's detail screen with the row itself.
 */
import { clsx } from 'clsx';
import { memo, type ReactNode, useDeferredValue, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDate } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { VirtualList } from '../../ui/layout/VirtualList.tsx';
import { countryName } from '../CountriesCard.tsx';
import lists from '../lists.module.css';
import { PersonRow } from '../PersonRow.tsx';
import { createSearch } from '../rows.ts';
import { SearchForm } from '../SearchForm.tsx';
import { statusText } from './memberStatus.ts';
import css from './panel.module.css';
import type { AdminUser } from './panelRules.ts';
import { type Moderation, useModeration } from './useModeration.ts';

interface MemberCardsProps {
  /** Undefined while they load. */
  members: AdminUser[] | undefined;
  /**
   * Goes to the moderation hook; the panel passes the reload of its dashboard here.
   */
  onChanged: () => Promise<void>;
  /** The cards between the search and the list. Typing does not render them again. */
  children: ReactNode;
}

export function MemberCards({ members, onChanged, children }: MemberCardsProps) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // Held here and not in each list, so a member whose change is under way is locked in both.
  const moderation = useModeration(onChanged);
  const [typed, setTyped] = useState('');
  // React may render the typed text first and the filtered lists a little later, which keeps the
  // field quick with many members. Trimming comes first, so a space typed at the end leaves the
  // query equal and filters nothing anew.
  const query = useDeferredValue(typed.trim());
  // Rebuilt only when the member list changes, so keystrokes reuse it. Names and email addresses
  // are the texts searched, and a list that has not come counts as empty.
  const search = useMemo(() => createSearch(members ?? [], ({ name, email }) => [name, email]), [members]);
  const found = useMemo(() => search(query), [search, query]);

  // Runs on an explicit search, while the lists are filtered without it. Blank text asks for a
  // query, whatever the search returned for it. Three matches are only counted, since the list
  // already shows them; a single match opens that member's screen; no match says so.
  function handleSearchUser() {
    // Uses the typed text and not the deferred query, which may still lag behind when the search
    // is started right after the last key.
    const matches = search(typed);
    const tell = (text: string, title = t('adminDashboard.search.title')) => void phone.dialogs.alert(title, text);
    if (!typed.trim()) tell(t('adminDashboard.search.missingQuery'));
    else if (matches.length > 1) tell(t('adminDashboard.users.resultCount', { count: matches.length }));
    else if (matches[0]) navigation.navigate('AdminUyeDetay', { user: matches[0] });
    else tell(t('adminDashboard.search.notFoundBody'), t('adminDashboard.search.notFoundTitle'));
  }

  // The query as key mounts each list anew when the text changes, so state kept inside, such as a
  // scroll position, does not carry over to other results. The children are elements made by the
  // panel: typing changes state only in here, so they stay the same objects and React can skip
  // them.
  return (
    <>
      <SectionCard title={t('adminDashboard.search.cardTitle')}>
        <SearchForm
          label={t('adminDashboard.search.placeholder')}
          value={typed}
          onChange={setTyped}
          action={t('adminDashboard.actions.search')}
          onSearch={handleSearchUser}
        />
        <p className={lists.note} role="status">
          {!members
            ? t('common.loading')
            : query && found.length === 0
              ? t('adminDashboard.search.notFoundBody')
              : t('adminDashboard.users.resultCount', { count: found.length })}
        </p>
        {query && (
          <MemberList
            key={query}
            label={t('adminDashboard.search.cardTitle')}
            members={found}
            moderation={moderation}
          />
        )}
      </SectionCard>
      {children}
      <SectionCard title={t('adminDashboard.users.title')}>
        {!members && <LoadingState label={t('common.loading')} />}
        <MemberList
          key={query}
          label={t('adminDashboard.users.title')}
          members={found}
          moderation={moderation}
          withScore
        />
      </SectionCard>
    </>
  );
}

interface MemberListProps {
  label: string;
  members: readonly AdminUser[];
  moderation: Moderation;
  /**
   * Set for the full list alone; without it the row gets no score.
   */
  withScore?: boolean;
}

/**
 * Each entry becomes one button per member and is sent as the length of the suspension in months.
 */
const SUSPENSION_MONTHS = [1, 2, 3];

/**
 * Memoized so that a keystroke which has not yet reached the deferred query can skip the rows.
 * That works only while each property, the moderation object included, keeps its identity between
 * renders.
 */
const MemberList = memo(function MemberList({ label, members, moderation, withScore }: MemberListProps) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // An empty list draws nothing: the parent already tells whether members are loading or none were
  // found.
  if (members.length === 0) return null;
  return (
    <VirtualList label={label} items={members}>
      {(member) => {
        const { id, name, email, country, status, suspendedUntil, score } = member;
        // Parts that are missing drop out before joining, so no stray bullet remains: a country
        // and a status without a suspension date give two parts and one bullet.
        const line = [countryName(country), statusText(status), suspendedUntil && formatDate(suspendedUntil)];
        // A disabled fieldset disables every button in it, so one flag locks all the actions of a
        // member whose change is under way. A row without an id is locked as well, as there is
        // nothing to address a change to. The person row lies outside and still opens the details.
        return (
          <>
            <PersonRow
              name={name}
              email={email}
              line={line.filter(Boolean).join(' • ')}
              score={withScore ? score : undefined}
              onClick={() => navigation.navigate('AdminUyeDetay', { user: member })}
            />
            <fieldset className={css.actions} aria-label={email} disabled={!id || moderation.busyIds.includes(id)}>
              <button
                type="button"
                className={clsx(css.action, css.delete)}
                onClick={() => moderation.ask(member, { action: 'delete' })}
              >
                {t('adminDashboard.actions.delete')}
              </button>
              <button
                type="button"
                className={clsx(css.action, css.ban)}
                onClick={() => moderation.ask(member, { action: 'ban' })}
              >
                {t('app.admin.ban')}
              </button>
              {SUSPENSION_MONTHS.map((months) => (
                <button
                  key={months}
                  type="button"
                  className={css.action}
                  title={t('adminDashboard.actions.suspend')}
                  onClick={() => moderation.ask(member, { action: 'suspend', months })}
                >
                  {t('app.admin.months', { months })}
                </button>
              ))}
            </fieldset>
          </>
        );
      }}
    </VirtualList>
  );
});
