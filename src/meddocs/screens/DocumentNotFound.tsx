import { useTranslation } from 'react-i18next';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import BelgeBosDurum from './BelgeBosDurum.tsx';

export function DocumentNotFound({ title }: { title: string }) {
  const { t } = useTranslation();
  return (
    <ScreenBody title={title}>
      <BelgeBosDurum
        baslik={t('documentModule.preview.notFoundTitle')}
        aciklama={t('documentModule.preview.notFoundBody')}
      />
    </ScreenBody>
  );
}
