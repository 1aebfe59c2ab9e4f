import { useTranslation } from 'react-i18next';
import { formatDate, formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { periodLabel } from '../../ui/friends/periodLabel.ts';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';

const SAMPLE_STEPS = 10_000;

/** A sample of a challenge. Real ones are answered in the list. */
export default function ChallengeDetayEkrani({ route }: ScreenProps<'ChallengeDetay'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  return (
    <ScreenBody
      narrow
      eyebrow={t('challenge.eyebrow')}
      title={t('app.social.detail.title', { id: route.params?.id ?? UNKNOWN })}
      subtitle={t('app.social.detail.body')}
    >
      <SectionCard>
        <ValueRows>
          <ValueRow
            label={t('app.social.detail.goal')}
            value={t('awardsScreen.values.steps', { value: formatNumber(SAMPLE_STEPS) })}
          />
          <ValueRow label={periodLabel('Start', t)} value={formatDate(new Date())} />
        </ValueRows>
      </SectionCard>
      <RaisedButton wide onClick={() => navigation.navigate('Challenges')}>
        {t('app.social.detail.back')}
      </RaisedButton>
    </ScreenBody>
  );
}
