import { mdiChevronRight, mdiLogout } from '@mdi/js';
import { clsx } from 'clsx';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { navigateTo, useAppNavigation } from '../../core/navigation/routes.ts';
import { getLocalProfile } from '../../core/records/account/profile.ts';
import { isNamelessDemo } from '../../core/session/userInfo.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { getLocalizedCountryName } from '../../shared/countries.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useLosingAim } from '../../ui/hooks/useLosingAim.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { AdminEntry } from '../AdminEntry.tsx';
import { profileRoutes } from '../routes.ts';
import { askAndSignOut } from '../signOutQuestion.ts';
import { formatCardTitle, HUB_SECTIONS } from './hubCards.ts';
import css from './ProfilMerkezi.module.css';

/** The steps of a health store are promised only where there is one. */
const subtitleOf = (key: string) =>
  key === 'step-counter' && !phone.VelmoraHealthConnect ? 'pedometer.subtitle' : `profileHub.cards.${key}.subtitle`;

function HubSection({ name, hidden }: { name: string; hidden?: string }) {
  const { t, i18n } = useTranslation();
  const navigation = useAppNavigation();
  return (
    <SectionCard title={t(`profileHub.sections.${name}.title`)} hint={t(`profileHub.sections.${name}.subtitle`)}>
      <RowList>
        {HUB_SECTIONS[name]
          ?.filter(({ key }) => key !== hidden)
          .map(({ key, icon, tone, to }) => (
            <ListRow
              key={key}
              picture={
                <span className={clsx(css.icon, css[tone])}>
                  <Icon path={icon} />
                </span>
              }
              title={<b className={css.name}>{formatCardTitle(t(`profileHub.cards.${key}.title`), i18n.language)}</b>}
              line={t(subtitleOf(key))}
              onClick={() => navigateTo(navigation, to)}
            />
          ))}
      </RowList>
    </SectionCard>
  );
}

function LogoutButton() {
  const { t } = useTranslation();
  const { isBusy, run } = useBusy();
  const confirm = () => run(() => askAndSignOut(t('profileHub.logoutConfirmation')));
  return (
    <RaisedButton wide look="soft" tone="danger" icon={mdiLogout} busy={isBusy} onClick={confirm}>
      {t('settings.logout')}
    </RaisedButton>
  );
}

/** The way into every personal area. It loads nothing but its header. */
export default function ProfilMerkezi() {
  const { t, i18n } = useTranslation();
  const navigation = useAppNavigation();
  const status = useScreenData({ read: getLocalProfile });
  const isSaving = useLosingAim();
  // Likely the next screen, and the one with the most code.
  useEffect(
    () => void logErrors('[Profile] details not preloaded:', profileRoutes.ProfilDetaylari.component.preload()),
    [],
  );
  const { user, data } = status;
  if (!user || !data) return <PendingState page of={status} />;
  const { avatarEmoji = '🏃', country = 'Turkiye' } = data;
  const name = isNamelessDemo(user) ? t('profileScreen.demoUser') : user.name.trim();

  return (
    <ScreenBody>
      <div className={css.header}>
        <HeroCard
          eyebrow={t('profileHub.eyebrow')}
          aside={
            <button type="button" className={css.open} onClick={() => navigation.navigate('ProfilDetaylari')}>
              {t('app.profile.openDetails')}
              <Icon path={mdiChevronRight} size={20} />
            </button>
          }
          picture={avatarEmoji}
          headline={<bdi translate="no">{name || t('profileHub.defaultMember')}</bdi>}
          text={
            <p translate="no" className={css.line}>
              {user.email || getLocalizedCountryName(country, i18n.language)}
            </p>
          }
        />
      </div>
      <div className={css.intro}>
        <h2 className={css.title}>{t('profileHub.infoAreasTitle')}</h2>
        <p className={css.hint}>{t('profileHub.infoAreasHint')}</p>
      </div>
      <HubSection name="health" hidden={isSaving ? undefined : 'calorie-basket'} />
      <Later>
        <HubSection name="safety" />
        <HubSection name="social" />
        <HubSection name="account" />
        <LogoutButton />
        <AdminEntry />
      </Later>
    </ScreenBody>
  );
}
