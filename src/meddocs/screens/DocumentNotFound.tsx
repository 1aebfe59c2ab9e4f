import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import BelgeBosDurum from './BelgeBosDurum.tsx';

interface DocumentNotFoundProps {
  /** The screen's. */
  title: string;
  /** What is missing, if it is not the document. */
  missing?: string;
}

/** In place of a screen whose document is gone, or that was opened without one. */
export function DocumentNotFound({ title, missing }: DocumentNotFoundProps) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  return (
    <ScreenBody title={title}>
      <BelgeBosDurum
        baslik={missing ?? t('documentModule.preview.notFoundTitle')}
        aciklama={missing ? undefined : t('documentModule.preview.notFoundBody')}
        butonYazisi={t('documentModule.scan.title')}
        onPress={() => navigation.navigate('ReceteRaporTara')}
      />
    </ScreenBody>
  );
}
