import { mdiCameraOutline, mdiCreation, mdiMagnify } from '@mdi/js';
import { useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { APP_CONFIG } from '../../core/config/config.ts';
import { formatNumber } from '../../core/i18n/format.ts';
import type { ScreenProps } from '../../core/navigation/routes.ts';
import type { CodeType } from '../../phone/index.ts';
import { CameraFrame } from '../../ui/camera/CameraFrame.tsx';
import { Form } from '../../ui/forms/Form.tsx';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { FieldRow, TextField } from '../../ui/forms/TextField.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import type { Nutrient } from '../amounts.ts';
import { isAdministrator } from './productForm.ts';
import { useProductForm } from './useProductForm.ts';
import { useProductLookup } from './useProductLookup.ts';
import { useProductSaving } from './useProductSaving.ts';

const CODE_TYPES: CodeType[] = ['ean-13', 'ean-8', 'upc-a', 'upc-e', 'code-128', 'code-39', 'qr'];
const SCAN_PAUSE_MS = 1800;

export default function BarkodGidaEkrani({ route }: ScreenProps<'BarkodGidaEkrani'>) {
  const status = useScreenData({ read: async (user) => user });
  if (!status.data) return <PendingState page of={status} />;
  const isAdmin = route.params?.mode === 'admin' && isAdministrator(status.data);
  return <BarcodeEntry key={`${status.data.id} ${isAdmin}`} isAdmin={isAdmin} />;
}

function BarcodeEntry({ isAdmin }: { isAdmin: boolean }) {
  const { t } = useTranslation();
  const food = useProductForm(isAdmin);
  const lookup = useProductLookup(food, isAdmin);
  const saving = useProductSaving(food, isAdmin);
  const element = useRef<HTMLFormElement>(null);

  const units = { calories: t('common.kcal'), sodium: undefined };
  const numberField = (name: Nutrient | 'calories', example: number) => (
    <TextField
      {...food.field(name)}
      label={t(`barcode.${name}`)}
      inputMode="decimal"
      autoComplete="off"
      maxLength={8}
      placeholder={formatNumber(example, { maximumFractionDigits: 1 })}
      suffix={name === 'calories' || name === 'sodium' ? units[name] : t('app.nutrition.gram')}
    />
  );

  return (
    <ScreenBody
      eyebrow={t(isAdmin ? 'app.nutrition.barcode.adminEyebrow' : 'barcode.memberEyebrow')}
      title={t(isAdmin ? 'barcode.adminTitle' : 'barcode.memberTitle')}
      subtitle={t(isAdmin ? 'barcode.adminSubtitle' : 'barcode.memberSubtitle')}
    >
      <SectionCard title={t('barcode.scanLabel')}>
        <CameraFrame
          shape="wide"
          scan={{ types: CODE_TYPES, onCode: lookup.onCodeScanned, pauseMs: SCAN_PAUSE_MS }}
          hint={t('barcode.scannerHint')}
          reason={t('barcode.cameraBody')}
          missingText={t('barcode.noCamera')}
        />
        <Form form={{ element }} onSubmit={lookup.fetchTyped}>
          <TextField
            {...food.field('code')}
            label={t('barcode.codeLabel')}
            inputMode="numeric"
            autoComplete="off"
            enterKeyHint="search"
            maxLength={200}
            placeholder="8690504030012"
          />
          {(!isAdmin || APP_CONFIG.hasAi) && (
            <RaisedButton
              wide
              type="submit"
              icon={isAdmin ? mdiCreation : mdiMagnify}
              busy={food.isFetching}
              busyLabel={t(isAdmin ? 'barcode.aiDraftLoading' : 'barcode.searching')}
            >
              {t(isAdmin ? 'barcode.aiDraftAction' : 'barcode.fetchRecord')}
            </RaisedButton>
          )}
          {!isAdmin && APP_CONFIG.hasAi && (
            <RaisedButton wide look="soft" tone="light" icon={mdiCameraOutline} onClick={lookup.continueWithPhoto}>
              {t('app.nutrition.barcode.withPhoto')}
            </RaisedButton>
          )}
        </Form>
      </SectionCard>

      <SectionCard hint={isAdmin && t('app.nutrition.barcode.emptyFields')}>
        <TextField
          {...food.field('name')}
          label={t('barcode.foodName')}
          maxLength={200}
          placeholder={t('barcode.foodPlaceholder')}
        />
        <TextField
          {...food.field('amount')}
          error={food.amountError}
          label={t('barcode.amount')}
          maxLength={100}
          placeholder={food.defaultAmount}
        />
        <FieldRow>
          {numberField('calories', 220)}
          {numberField('protein', 8)}
        </FieldRow>
        <FieldRow>
          {numberField('fat', 6)}
          {numberField('sugar', 4)}
        </FieldRow>
        {isAdmin && (
          <>
            <FieldRow>
              {numberField('carbohydrate', 22)}
              {numberField('fiber', 3)}
            </FieldRow>
            <FieldRow>
              {numberField('sodium', 180)}
              {numberField('saturatedFat', 1.5)}
            </FieldRow>
            <TextField
              {...food.field('ingredientsText')}
              lines={3}
              label={t('barcode.ingredientsText')}
              placeholder={t('barcode.ingredientsPlaceholder')}
            />
            <TextField
              {...food.field('vitaminMineralSummary')}
              lines={2}
              label={t('barcode.vitaminMineralSummary')}
              placeholder={t('barcode.vitaminMineralPlaceholder')}
            />
          </>
        )}
        {food.form.note && <StatusLine>{food.form.note}</StatusLine>}
        <ButtonRow>
          <RaisedButton
            look={isAdmin ? 'base' : 'soft'}
            tone={isAdmin ? 'blue' : 'light'}
            busy={saving.isBusy}
            onClick={saving.saveEntry}
          >
            {t(isAdmin ? 'barcode.saveAdmin' : 'barcode.saveMember')}
          </RaisedButton>
          {!isAdmin && (
            <RaisedButton onClick={saving.openDecisionFlow}>{t('app.nutrition.barcode.decide')}</RaisedButton>
          )}
        </ButtonRow>
      </SectionCard>
    </ScreenBody>
  );
}
