import { mdiCameraOutline, mdiFileUploadOutline, mdiImageOutline, mdiShieldLockOutline } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import type { PickedDocument } from '../../phone/index.ts';
import { CameraFrame } from '../../ui/camera/CameraFrame.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { Icon } from '../../ui/layout/Icon.tsx';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { addDocument, dosyaBelgesiSec, galeridenBelgeSec, photoAsDocument } from '../documents/documentService.ts';
import { tellFailure } from '../failures.ts';
import css from './screens.module.css';

/** Small print needs more pixels than a plate of food. */
const PHOTO_LONG_SIDE = 2400;

/** The three ways to bring in a document. Each ends on its preview. */
export function SourceCard() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const { isBusy, run } = useBusy();
  const [isCameraOpen, setCameraOpen] = useState(false);

  const bringIn = (source: 'photo' | 'gallery' | 'file', pick: () => Promise<PickedDocument | null>) =>
    run(async () => {
      setCameraOpen(false);
      try {
        const picked = await pick();
        if (!picked) return;
        const { id: belgeId } = await addDocument(picked);
        if (navigation.isFocused()) navigation.navigate('BelgeOnizleme', { belgeId });
      } catch (error) {
        tellFailure(error, `documentModule.scan.${source}FailedTitle`, `documentModule.scan.${source}FailedBody`);
      }
    });

  if (isCameraOpen) {
    return (
      <SectionCard title={t('documentModule.scan.captureDocumentButton')}>
        <CameraFrame
          asksAtOnce
          shape="tall"
          reason={t('documentModule.scan.cameraPermissionBody')}
          missingText={t('documentModule.scan.noCameraBody')}
          photo={{ longSide: PHOTO_LONG_SIDE, onTaken: (uri) => bringIn('photo', async () => photoAsDocument(uri)) }}
        />
        <RaisedButton look="soft" tone="light" onClick={() => setCameraOpen(false)}>
          {t('common.cancel')}
        </RaisedButton>
      </SectionCard>
    );
  }
  const quiet = { look: 'soft', tone: 'light', disabled: isBusy } as const;
  return (
    <SectionCard>
      <RaisedButton icon={mdiCameraOutline} disabled={isBusy} onClick={() => setCameraOpen(true)}>
        {t('documentModule.scan.takePhotoButton')}
      </RaisedButton>
      <RaisedButton {...quiet} icon={mdiImageOutline} onClick={() => bringIn('gallery', galeridenBelgeSec)}>
        {t('documentModule.scan.pickGalleryButton')}
      </RaisedButton>
      <RaisedButton {...quiet} icon={mdiFileUploadOutline} onClick={() => bringIn('file', dosyaBelgesiSec)}>
        {t('documentModule.scan.uploadFileButton')}
      </RaisedButton>
      {isBusy && <LoadingState showLabel label={t('documentModule.scan.loading')} />}
      <p className={css.private}>
        <Icon path={mdiShieldLockOutline} size={20} />
        <span>{t('app.meddocs.private')}</span>
      </p>
    </SectionCard>
  );
}
