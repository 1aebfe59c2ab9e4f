import { mdiAccountCircleOutline, mdiLogout, mdiScaleBathroom, mdiStar } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { APP_CONFIG } from '../../core/config/config.ts';
import { formatNumber } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { getLocalProfile, refreshProfile } from '../../core/records/account/profile.ts';
import { BODY_METRICS, getBodyMetrics } from '../../core/records/body/bodyMetrics.ts';
import { phone } from '../../phone/index.ts';
import { getLocalizedCountryName } from '../../shared/countries.ts';
import { isDemoId } from '../../shared/demoUser.ts';
import { memberName } from '../../social/friends/friendService.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { StarRating } from '../../ui/forms/StarRating.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { Modal } from '../../ui/layout/Modal.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { whatSignOutStops } from '../signOutQuestion.ts';
import css from './Profil.module.css';
import { bmiCategory } from './profileRules.ts';
import { kontrolEtVeBildir, rateAndSignOut, readBmi } from './profileService.ts';

/** Without a store's page, the app's own rating form stands in. */
function RateButton({ isDemo }: { isDemo: boolean }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const openStoreListing = () => {
    const url = APP_CONFIG.storeListingUrl;
    if (!url) return navigation.navigate('ProfilBolumDetayi', { section: 'app-rating' });
    phone.links
      .open(url)
      .catch(() => phone.dialogs.alert(t('profileScreen.rateApp'), t('profileScreen.storeOpenFailed')));
  };
  return (
    <RaisedButton look="soft" tone="clear" icon={mdiStar} onClick={openStoreListing}>
      {t(isDemo ? 'profileScreen.rateApp' : 'profileScreen.reviewApp')}
    </RaisedButton>
  );
}

export const useUserCard = () =>
  useScreenData({
    read: async (user) => ({ ...(await getLocalProfile()), ...(await readBmi(user)) }),
    async refresh(user) {
      await Promise.all([refreshProfile(user.id), getBodyMetrics(user.id)]);
      await kontrolEtVeBildir(user);
    },
    watch: [BODY_METRICS],
  });

export function UserCard({ status: { user, data } }: { status: ReturnType<typeof useUserCard> }) {
  const { t, i18n } = useTranslation();
  const navigation = useAppNavigation();
  if (!user || !data) return null;
  const { avatarEmoji = '🏃', country = 'Turkiye', bmi, isLosing } = data;
  return (
    <HeroCard
      picture={avatarEmoji}
      headline={<bdi translate="no">{memberName(user)}</bdi>}
      text={<p translate="no">{getLocalizedCountryName(country, i18n.language)}</p>}
    >
      <div>
        <p className={css.bmi}>{t('profileScreen.shareStatsBmi', { value: formatNumber(bmi || null, 1) })}</p>
        <p>{t(bmi ? `profileScreen.bmi${bmiCategory(bmi, isLosing)}` : 'profileScreen.bmiMissing')}</p>
      </div>
      {!bmi && (
        <RaisedButton
          look="soft"
          tone="clear"
          icon={mdiScaleBathroom}
          onClick={() => navigation.navigate('VucutHedef')}
        >
          {t('profileHub.cards.body-metrics.title')}
        </RaisedButton>
      )}
      <RateButton isDemo={isDemoId(user.id)} />
    </HeroCard>
  );
}

export function AccountButton() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  return (
    <SectionCard>
      <RowList>
        <ListRow
          picture={<Icon path={mdiAccountCircleOutline} />}
          title={t('account.profileButtonTitle')}
          onClick={() => navigation.navigate('Hesabim')}
        />
      </RowList>
    </SectionCard>
  );
}

function ExitRatingDialog({ stops, onClose }: { stops: string; onClose: () => void }) {
  const { t } = useTranslation();
  const [rating, setRating] = useState(5);
  const { isBusy, run } = useBusy();
  const confirm = async () => {
    const body = (await rateAndSignOut(rating)) ? 'profileScreen.logoutSuccessBody' : 'profileScreen.logoutBody';
    void phone.dialogs.alert(t('profileScreen.logoutTitle'), t(body, { rating }));
  };
  const title = t('profileScreen.logoutRateTitle');
  return (
    <Modal title={title} subtitle={t('profileScreen.logoutRateBody')} locked={isBusy} onClose={onClose}>
      <StarRating label={title} rating={rating} disabled={isBusy} onRate={setRating} />
      <p className={css.centred} role="status">
        {t('profileScreen.logoutSelectedRating', { rating })}
      </p>
      {stops && (
        <StatusLine tone="warning">
          <span className={css.lines}>{stops}</span>
        </StatusLine>
      )}
      <RaisedButton wide busy={isBusy} onClick={() => run(confirm)}>
        {t('profileScreen.logoutConfirm')}
      </RaisedButton>
      <RaisedButton wide tone="light" disabled={isBusy} onClick={onClose}>
        {t('common.cancel')}
      </RaisedButton>
    </Modal>
  );
}

export function LogoutButton() {
  const { t } = useTranslation();
  const [stops, setStops] = useState<string>();
  const { run } = useBusy();
  const open = () => run(async () => setStops(await whatSignOutStops()));
  return (
    <>
      <RaisedButton wide look="soft" tone="slate" icon={mdiLogout} onClick={open}>
        {t('profileScreen.logoutButton')}
      </RaisedButton>
      {stops !== undefined && <ExitRatingDialog stops={stops} onClose={() => setStops(undefined)} />}
    </>
  );
}
