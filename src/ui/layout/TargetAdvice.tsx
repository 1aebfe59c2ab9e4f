import { useTranslation } from 'react-i18next';
import { StatusLine } from './StatusLine.tsx';

/** Who should not take a target from the app. It stands wherever one for water, calories or weight is set. */
export function TargetAdvice() {
  const { t } = useTranslation();
  return <StatusLine>{t('app.body.askDoctor')}</StatusLine>;
}
