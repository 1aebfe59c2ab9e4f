import { useTranslation } from 'react-i18next';
import { phone } from '../../phone/index.ts';
import { LineChart } from '../../ui/charts/LineChart.tsx';
import { PreviewCard } from './PreviewCard.tsx';
import css from './previews.module.css';

const SAMPLES = [
  { time: '08:00', bpm: 72 },
  { time: '10:00', bpm: 76 },
  { time: '12:00', bpm: 81 },
  { time: '14:00', bpm: 78 },
  { time: '16:00', bpm: 74 },
  { time: '18:00', bpm: 84 },
  { time: '20:00', bpm: 79 },
];

const WIDTH = 322;
const AXES = { left: 42, right: WIDTH - 14, top: 16, bottom: 156 };
const yOf = (bpm: number) => AXES.bottom - ((bpm - 60) * 140) / 30;
const points = SAMPLES.map(({ bpm }, i) => ({ x: AXES.left + (i * (WIDTH - 56)) / 6, y: yOf(bpm) }));

export function HeartRatePreview() {
  const { t } = useTranslation();
  const caption = t('onboarding.heartChartTitle');
  return (
    <PreviewCard emoji="❤️" motion="beat" title={t('home.heartbeat')} line={caption}>
      <div>
        <LineChart
          width={WIDTH}
          height={190}
          axes={AXES}
          levels={[60, 70, 80, 90].map((bpm) => ({ y: yOf(bpm), text: String(bpm) }))}
          points={points}
          ticks={SAMPLES.map(({ time }, i) => ({ x: points[i]?.x ?? 0, text: time }))}
          color="#e0556a"
          label={`${caption}: ${SAMPLES.map(({ time, bpm }) => `${time} ${bpm}`).join(', ')}`}
        />
        <div className={css.legend}>
          <span>{t('onboarding.heartChartLeftAxis')}</span>
          <span>{t('onboarding.heartChartBottomAxis')}</span>
        </div>
      </div>
      <p className={css.note}>
        {t(phone.VelmoraHealthConnect ? 'onboarding.heartChartPromo' : 'app.home.heartWithCamera')}
      </p>
    </PreviewCard>
  );
}
