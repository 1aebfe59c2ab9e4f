import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import type { ScreenProps } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { Form } from '../../ui/forms/Form.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { Badge } from '../../ui/layout/Badge.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './burn.module.css';
import { BURN_RATES, formatDuration, readCalories } from './burnRates.ts';

function Results({ calories }: { calories: number }) {
  const { t } = useTranslation();
  return (
    <>
      <div className={css.head} role="status">
        <h2>{t('burnCalculator.resultsTitle', { calories: formatNumber(calories, { maximumFractionDigits: 3 }) })}</h2>
        <p className={css.note}>{t('burnCalculator.resultsHint')}</p>
      </div>
      {BURN_RATES.map(({ id, rate }, i) => (
        <SectionCard
          key={id}
          tone={i === 0 ? 'blue' : 'plain'}
          title={t(`burnCalculator.activities.${id}.title`)}
          aside={<Badge tone={i === 0 ? 'success' : 'blue'}>{formatDuration(calories / rate, t)}</Badge>}
        >
          <div>
            <p>{t(`burnCalculator.activities.${id}.detail`)}</p>
            <p className={css.note}>
              {t('burnCalculator.intensityLabel', { value: t(`burnCalculator.activities.${id}.intensity`) })}
            </p>
            <p className={css.note}>{t('burnCalculator.speedLabel', { value: formatNumber(rate, 1) })}</p>
          </div>
        </SectionCard>
      ))}
    </>
  );
}

export default function YakimHesaplayici({ route }: ScreenProps<'YakimHesaplayici'>) {
  const { t } = useTranslation();
  const element = useRef<HTMLFormElement>(null);
  const [text, setText] = useState(String(route.params?.kalori || ''));
  const [calories, setCalories] = useState(Number(text));

  function calculate() {
    const typed = readCalories(text);
    if (typed) setCalories(typed);
    else void phone.dialogs.alert(t('common.appName'), t('burnCalculator.validation'));
  }

  return (
    <ScreenBody
      eyebrow={t('burnCalculator.eyebrow')}
      title={t('burnCalculator.title')}
      subtitle={t('burnCalculator.subtitle')}
    >
      <SectionCard>
        <Form form={{ element }} onSubmit={calculate}>
          <TextField
            label={t('app.walk.caloriesToBurn')}
            inputMode="decimal"
            maxLength={9}
            placeholder={t('burnCalculator.placeholder')}
            suffix={t('common.kcal')}
            value={text}
            onChange={setText}
          />
          <RaisedButton type="submit">{t('burnCalculator.calculate')}</RaisedButton>
        </Form>
      </SectionCard>
      {calories > 0 && <Results calories={calories} />}
    </ScreenBody>
  );
}
