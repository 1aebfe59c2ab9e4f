/*
 * Shows the settings: the current language with a way to change it, the voice settings, and the
 * account with its sign-out. The language and profile rows only navigate, whereas signing out runs
 * through `useBusy`, which also drives the button's busy look.
 */
import { mdiTranslate } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { SUPPORTED_LANGUAGES } from '../../core/i18n/i18n.ts';
import { navigationRef, useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { askAndSignOut } from '../../profile/signOutQuestion.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { AccountHint } from '../../ui/layout/AccountHint.tsx';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { VoiceSettingsCard } from './VoiceSettingsCard.tsx';

const WARNING = { background: 'var(--danger-soft)', color: 'var(--danger)' };

export default function AyarlarEkrani() {
  const { t, i18n } = useTranslation();
  const navigation = useAppNavigation();
  const { isBusy, run } = useBusy();
  // Nothing is fetched: `read` hands back the value it was given. `data` can still be missing, so
  // the demo hint waits for it.
  const user = useScreenData({ read: async (current) => current });
  // Compares whole codes. Were the active code `de-AT` and the list held only `de`, nothing would
  // match and the row would show no language name.
  const language = SUPPORTED_LANGUAGES.find(({ code }) => code === i18n.language);

  // A declined question ends here with nothing further shown. After a sign-out, the way to the
  // login screen hangs on the dialog's button and goes through the shared `navigationRef`, not
  // through this screen's own navigation object.
  const handleLogout = async () => {
    if (!(await askAndSignOut())) return;
    const ok = { text: t('common.ok'), onPress: () => navigationRef.navigate('Login') };
    // Not awaited, so `handleLogout` finishes while the dialog may still be open.
    void phone.dialogs.alert('Velmora', t('profileScreen.logoutBody'), [ok]);
  };

  return (
    <ScreenBody>
      <HeroCard picture="⚙️" headline={t('settings.title')} text={t('settings.subtitle')} />
      <SectionCard>
        <RowList>
          <ListRow
            picture={<Icon path={mdiTranslate} />}
            title={t('home.languageTitle')}
            value={language?.nativeLabel}
            onClick={() => navigation.navigate('DilSecici')}
          />
        </RowList>
      </SectionCard>
      <VoiceSettingsCard />
      <SectionCard title={t('settings.account')}>
        {user.data?.demo && <AccountHint />}
        <RaisedButton wide look="soft" tone="light" onClick={() => navigation.navigate('Profil')}>
          {t('settings.goProfile')}
        </RaisedButton>
        <RaisedButton wide look="soft" style={WARNING} busy={isBusy} onClick={() => run(handleLogout)}>
          {t('settings.logout')}
        </RaisedButton>
      </SectionCard>
    </ScreenBody>
  );
}
