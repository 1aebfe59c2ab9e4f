/*
 * Offers sharing from the profile: on request, with the day's figures as text, and as a modal with
 * a congratulation. Both ways end in paylas, which takes a platform name and a text. The
 * congratulation is fetched through the refresh step of useScreenData and then held as a draft
 * that decides whether the modal is open.
 */
import { mdiChartBoxOutline, mdiShareVariantOutline } from '@mdi/js';
import { useFocusEffect } from '@react-navigation/core';
import { useCallback } from 'react';
import { useTranslation } from 'react-i18next';
import { useSosyalPaylasim } from '../../core/clients/social.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import { logErrors } from '../../shared/async.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useDraft } from '../../ui/hooks/useDraft.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Modal } from '../../ui/layout/Modal.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './Profil.module.css';
import { readShareText, takeCongratulation } from './profileService.ts';

/**
 * Each key is used twice: as the platform name given to paylas and as the end of the translation
 * key, as in profileScreen.tiktok. A new entry therefore needs a translation as well.
 */
const PLATFORMS = { instagram: '📸', facebook: '📘', x: '🐦', tiktok: '🎵' };

/** The way to the score card, and the day's figures as a text for other apps. */
export function ShareCard() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const { paylas } = useSosyalPaylasim();
  // The user and the text are read at the moment of the tap, so the shared figures are not those
  // from when the card was drawn. A failure in any of the steps rejects the promise, which the
  // button hands to logErrors.
  const shareProfile = async (platform: string) => paylas(platform, await readShareText(await getCurrentUser()));
  return (
    <>
      <RaisedButton wide icon={mdiChartBoxOutline} onClick={() => navigation.navigate('ProfilVelmoraScore')}>
        {t('profileScreen.score')}
      </RaisedButton>
      <SectionCard title={t('profileScreen.share')}>
        <div className={css.platforms}>
          {Object.entries(PLATFORMS).map(([platform, emoji]) => (
            <RaisedButton
              key={platform}
              look="soft"
              tone="light"
              onClick={() => logErrors('[Profile] not shared:', shareProfile(platform))}
            >
              <span className={css.emoji} aria-hidden="true">
                {emoji}
              </span>
              {t(`profileScreen.${platform}`)}
            </RaisedButton>
          ))}
        </div>
      </SectionCard>
    </>
  );
}

/** Opens by itself, once, after a fresh weight drop. */
export function Congratulations() {
  const { t } = useTranslation();
  const { paylas } = useSosyalPaylasim();
  // Undefined means that the modal is closed. The useCallback in the focus effect matters for this
  // state: with a new function on each render, the effect would run again and its cleanup would
  // clear a message that had just been set.
  const [message, setMessage] = useDraft<string>();
  // It must not lie over a screen that opens on top.
  useFocusEffect(useCallback(() => () => setMessage(undefined), [setMessage]));
  // Used only for its refresh step; the returned status is ignored and read has nothing to supply.
  useScreenData({
    read: async () => null,
    async refresh(user) {
      const text = await takeCongratulation(user);
      // No text means there is nothing to congratulate on, and the modal stays closed.
      if (text) setMessage(text);
    },
  });
  if (!message) return null;
  const close = () => setMessage(undefined);
  // Closing first takes the modal away before the share starts. The message is still available to
  // paylas, because this function keeps the value from the render it was created in.
  const shareMessage = () => {
    close();
    void paylas('instagram', message);
  };
  return (
    <Modal
      title={`🎯 ${t('profileScreen.congrats')}`}
      onClose={close}
      actions={
        <>
          <RaisedButton tone="light" onClick={close}>
            {t('common.close')}
          </RaisedButton>
          <RaisedButton icon={mdiShareVariantOutline} onClick={shareMessage}>
            {t('profileScreen.share')}
          </RaisedButton>
        </>
      }
    >
      <p className={css.message}>{message}</p>
    </Modal>
  );
}
