import { mdiCameraRetakeOutline, mdiWalk } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { CameraFrame } from '../../ui/camera/CameraFrame.tsx';
import { StoredPicture } from '../../ui/camera/StoredPicture.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { RowList } from '../../ui/layout/ListRow.tsx';
import { Modal } from '../../ui/layout/Modal.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { BurnRow, PendingBurnCard } from '../BurnList.tsx';
import { BURN_RECORDS, readPendingBurns } from '../burnQueue.ts';
import type { PendingBurnEntry } from '../burnRules.ts';
import { refreshFoodDay } from '../eating.ts';
import { usePhotoLimit } from '../estimate/usePhotoLimit.ts';

/** Enough to read a label, and small enough to send over a poor network. */
const PHOTO_LONG_SIDE = 1280;

export default function FotoYukleEkrani({ route }: ScreenProps<'FotoYukle'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const barcodeContext = route.params?.barcodeContext;
  const barcode = barcodeContext?.barcode;
  const [taken, setTaken] = useState<{ uri: string; barcode?: string }>();
  // The screen may be opened again for another product: the earlier photo is not of that one.
  const photo = taken?.barcode === barcode ? taken?.uri : undefined;
  const [isPicking, setPicking] = useState(false);
  const pending = useScreenData({
    read: ({ id }) => readPendingBurns(id),
    refresh: ({ id }) => refreshFoodDay(id),
    watch: BURN_RECORDS,
  });
  const limit = usePhotoLimit();

  const continueToPrediction = (key: string) =>
    navigation.navigate('KaloriTahmin', {
      key,
      sourceType: barcode ? 'barcode' : 'camera',
      barcodeContext,
    });

  return (
    <ScreenBody title={t('photo.title')} subtitle={barcodeContext?.sourceNote || t('app.nutrition.photo.subtitle')}>
      {limit && (
        <StatusLine tone="warning">
          {t(limit)} {!barcode && t('app.nutrition.ai.guessShown')}
        </StatusLine>
      )}
      {photo ? (
        <>
          <StoredPicture uri={photo} alt={t('photo.title')} />
          <RaisedButton wide autoFocus onClick={() => continueToPrediction(photo)}>
            {t('photo.goPrediction')}
          </RaisedButton>
          <RaisedButton wide look="soft" tone="light" icon={mdiCameraRetakeOutline} onClick={() => setTaken(undefined)}>
            {t('photo.retake')}
          </RaisedButton>
        </>
      ) : (
        <CameraFrame
          asksAtOnce
          reason={t('photo.permissionHint')}
          photo={{ onTaken: (uri) => setTaken({ uri, barcode }), temporary: true, longSide: PHOTO_LONG_SIDE }}
        />
      )}
      {pending.data === undefined ? (
        <PendingState of={pending} />
      ) : (
        <PendingBurnCard foods={pending.data}>
          <RaisedButton wide look="soft" tone="light" icon={mdiWalk} onClick={() => setPicking(true)}>
            {t('walk.startWalking')}
          </RaisedButton>
        </PendingBurnCard>
      )}
      {isPicking && <WalkPicker foods={pending.data ?? []} onClose={() => setPicking(false)} />}
    </ScreenBody>
  );
}

function WalkPicker({ foods, onClose }: { foods: PendingBurnEntry[]; onClose: () => void }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const goToNormalWalk = () => {
    onClose();
    navigation.navigate('YurumeyeBasla');
  };
  const actions = (
    <>
      <RaisedButton look="soft" tone="light" onClick={onClose}>
        {t('common.close')}
      </RaisedButton>
      <RaisedButton onClick={goToNormalWalk}>{t('walk.normalWalkAction')}</RaisedButton>
    </>
  );
  return (
    <Modal
      title={t('walk.burnPickerTitle')}
      subtitle={foods.length > 0 && t('walk.burnPickerBody')}
      onClose={onClose}
      actions={actions}
    >
      {foods.length === 0 ? (
        <EmptyState picture="🍽️" title={t('hungry.pendingEmpty')} text={t('walk.normalWalkHint')} />
      ) : (
        <RowList>
          {foods.map((food) => (
            <BurnRow key={food.id} food={food} onLeave={onClose} />
          ))}
        </RowList>
      )}
    </Modal>
  );
}
