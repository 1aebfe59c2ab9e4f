/*
 * Renders four translated instructions in a fixed order through the shared step list; it takes no
 * props and keeps no state.
 */
import { useTranslation } from 'react-i18next';
import { StepList } from '../ui/layout/StepList.tsx';

/** How to measure the pulse with the camera. */
export function MeasureSteps() {
  const { t } = useTranslation();
  return (
    <StepList
      steps={[
        t('heartWatch.phoneMeasureStepOne'),
        t('heartWatch.phoneMeasureStepTwo'),
        t('heartWatch.phoneMeasureKeepStillHint'),
        t('heartWatch.phoneMeasureStepFour'),
      ]}
    />
  );
}
