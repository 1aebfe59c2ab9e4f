import { mdiShareVariantOutline } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { DAY_STEPS_KEYS } from '../../core/records/daily/healthMetrics.ts';
import { phone } from '../../phone/index.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { ShareCard } from './ShareCard.tsx';
import { buildShareCards, shareAllText } from './shareCards.ts';
import { readShareFigures, refreshShareFigures } from './shareService.ts';

const IN_SUMMARY = 3;

/** Today's figures as cards, shared one by one or all at once. */
export default function AnaSayfaPaylas() {
  const { t } = useTranslation();
  const status = useScreenData({ read: readShareFigures, refresh: refreshShareFigures, watch: DAY_STEPS_KEYS });
  const [hasShared, setShared] = useState(false);
  if (!status.data) return <PendingState page of={status} />;
  const cards = buildShareCards({ ...status.data, ...status.remote }, t);

  const share = async (message: string) => {
    try {
      if ((await phone.share.share({ message })) === 'shared') setShared(true);
    } catch (error) {
      console.warn('[Share] sheet failed:', error);
      void phone.dialogs.alert(t('common.appName'), t('share.error'));
    }
  };

  return (
    <ScreenBody>
      <HeroCard eyebrow={t('common.appName')} headline={t('share.title')} text={t('share.subtitle')}>
        <p>
          {cards
            .slice(0, IN_SUMMARY)
            .map(({ title, value }) => `${title}: ${value}`)
            .join(' • ')}
        </p>
      </HeroCard>
      {cards.map((card) => (
        <ShareCard key={card.id} card={card} onShare={share} />
      ))}
      <RaisedButton wide icon={mdiShareVariantOutline} onClick={() => share(shareAllText(cards, t))}>
        {t('share.allButton')}
      </RaisedButton>
      {hasShared && <StatusLine tone="success">{t('share.success')}</StatusLine>}
    </ScreenBody>
  );
}
