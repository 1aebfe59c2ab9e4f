import { mdiCameraOutline } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import css from '../../ui/layout/MessageView.module.css';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { usePhotoLimit } from '../estimate/usePhotoLimit.ts';

/** Leads from a barcode to the photo of its product. */
export default function YemekFotoEkrani({ route }: ScreenProps<'YemekFotoEkrani'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const limit = usePhotoLimit();
  const { barcodeContext, sourceNote } = route.params ?? {};
  return (
    <main className={css.page}>
      <div className={css.card}>
        <span className={css.sign} aria-hidden="true">
          🏷️
        </span>
        <h1 className={css.title}>{t('app.nutrition.bridge.title')}</h1>
        {sourceNote && <StatusLine>{sourceNote}</StatusLine>}
        {limit ? (
          <StatusLine tone="warning">{t(limit)}</StatusLine>
        ) : (
          <p className={css.body}>{t('app.nutrition.bridge.body')}</p>
        )}
        {barcodeContext?.barcode && (
          <p className={css.eyebrow} style={{ overflowWrap: 'anywhere' }}>
            {t('app.nutrition.bridge.code', { code: barcodeContext.barcode })}
          </p>
        )}
        <RaisedButton wide icon={mdiCameraOutline} onClick={() => navigation.navigate('FotoYukle', { barcodeContext })}>
          {t('app.nutrition.bridge.open')}
        </RaisedButton>
      </div>
    </main>
  );
}
