import { mdiShareVariantOutline } from '@mdi/js';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { APP_CONFIG } from '../../core/config/config.ts';
import { phone } from '../../phone/index.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { ScoreSheet, type ScoreSheetProps } from './ScoreSheet.tsx';
import css from './ShareScoreButton.module.css';
import { buildScoreShareText } from './scoreRules.ts';

/** Shares the card as a picture with a text. The picture's card is rendered off screen, only for the capture. */
export function ShareScoreButton({ result, allTime }: ScoreSheetProps) {
  const { t } = useTranslation();
  const { isBusy, run } = useBusy();
  const [isCapturing, setCapturing] = useState(false);
  const picture = useRef<HTMLDivElement>(null);
  const title = t('scoreCard.title');

  async function capture() {
    flushSync(() => setCapturing(true));
    try {
      return picture.current ? await phone.viewCapture?.capturePng(picture.current) : undefined;
    } finally {
      setCapturing(false);
    }
  }

  async function share() {
    const message = buildScoreShareText(result, allTime, APP_CONFIG.sharedUrl, t);
    await phone.share.share({ title, message, file: await capture() });
  }

  return (
    <>
      <RaisedButton
        wide
        icon={mdiShareVariantOutline}
        busy={isBusy}
        busyLabel={t('profileScreen.saving')}
        onClick={() => run(share)}
      >
        {t('profileScreen.scoreShareButton')}
      </RaisedButton>
      {isCapturing && (
        <div className={css.offScreen} inert>
          <div ref={picture} className={css.picture}>
            <div className={css.brand}>
              <img src="/icon.svg" alt="" width={48} height={48} />
              <p className={css.words}>
                <strong className={css.name}>{t('common.appName')}</strong>
                {title}
              </p>
            </div>
            <ScoreSheet result={result} allTime={allTime} />
          </div>
        </div>
      )}
    </>
  );
}
