/*
 * Lets an administrator view, edit and delete one food record. The page loads the record by the id
 * in the route and mounts the editor once there is data; the editor turns the record into texts,
 * since form fields work on strings. Saving checks those texts, sends them, reads the record again
 * and only then lets go of the edits. Deleting asks for confirmation first and leaves the screen
 * when done. Saving and deleting keep separate outcomes, and each blocks the other's button while
 * it runs.
 */
import { useTranslation } from 'react-i18next';
import { formatDateTime, formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { Form } from '../../ui/forms/Form.tsx';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { FieldRow, TextField } from '../../ui/forms/TextField.tsx';
import { LoadingState } from '../../ui/layout/LoadingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { OutcomeLine, useAction } from '../Outcome.tsx';
import { messageOf } from '../serverCalls.ts';
import { useServerData } from '../useServerData.ts';
import { AdminOnly } from './AdminOnly.tsx';
import { confirm } from './confirm.ts';
import { type AdminFood, type FoodForm, hasUnreadable } from './panelRules.ts';
import { deleteFood, loadFood, saveFood } from './panelService.ts';
import { useEdits } from './useEdits.ts';

/**
 * FoodPage is a child of AdminOnly and not part of this component, so its loading hook belongs to
 * what AdminOnly decides to render.
 */
export default function AdminGidaDetayEkrani({ route }: ScreenProps<'AdminGidaDetay'>) {
  return (
    <AdminOnly>
      <FoodPage id={route.params?.foodId} />
    </AdminOnly>
  );
}

function FoodPage({ id }: { id: string | undefined }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // Without an id the loader answers null and sends no request. The id is passed as well, so that
  // the data is tied to the record it belongs to.
  const food = useServerData(async () => (id ? loadFood(id) : null), id);
  // A missing id gives a warning and no refresh button, as there is nothing to load again. The
  // error and the editor do not exclude each other, so data that is still there stays editable
  // after a failed reload. The key gives each food its own editor, so edits cannot move from one
  // record to another.
  return (
    <ScreenBody
      eyebrow={t('adminFoodDetail.eyebrow')}
      title={t('adminFoodDetail.title')}
      subtitle={t('adminFoodDetail.subtitle')}
      aside={id && <RefreshButton of={food} />}
    >
      {!id && <StatusLine tone="warning">{t('adminFoodDetail.status.openFailed')}</StatusLine>}
      {food.isLoading && <LoadingState label={t('common.loading')} />}
      {food.error !== undefined && (
        <StatusLine tone="danger">{messageOf(food.error) || t('adminFoodDetail.status.readFailed')}</StatusLine>
      )}
      {food.data && <FoodEditor key={id} food={food.data} reload={food.reload} />}
      <RaisedButton look="soft" tone="light" onClick={() => navigation.goBack()}>
        {t('adminFoodDetail.actions.backToList')}
      </RaisedButton>
    </ScreenBody>
  );
}

/** Never with three decimals, which would read as thousands. */
const typable = (value: number) => formatNumber(value, { maximumFractionDigits: 2, useGrouping: false });

/**
 * A stored sample count of 0 is offered as 1. Confidence keeps up to three decimals, so 0.875 is
 * shown in full, while typable would round it to two. Ingredients become one line separated by
 * commas.
 */
const formOf = (food: AdminFood): FoodForm => ({
  name: food.name,
  sampleCount: typable(food.sampleCount || 1),
  avgCalories: typable(food.averageCalories),
  avgPortion: typable(food.averagePortionGrams),
  confidence: formatNumber(food.averageConfidence, { maximumFractionDigits: 3 }),
  notes: food.latestNotes,
  ingredients: food.latestIngredients.join(', '),
  model: food.latestModel,
});

function FoodEditor({ food, reload }: { food: AdminFood; reload: () => Promise<void> }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // formOf runs on each render, so the form is given the values of the newest food after a reload.
  const form = useEdits(formOf(food));
  const save = useAction(t('adminFoodDetail.status.updateFailed'));
  const removal = useAction(t('adminFoodDetail.status.deleteFailed'));
  // Label and form binding come from the same name, so each FoodForm key needs a text under
  // adminFoodDetail.placeholders.
  const field = (name: keyof FoodForm) => ({ label: t(`adminFoodDetail.placeholders.${name}`), ...form.field(name) });

  // The order matters: reload brings the stored values in before dropSent gives up the sent edits.
  // The other way round, the fields could fall back to the values from before the save. If
  // saveFood fails, neither step runs and the edits stay.
  const handleSave = () =>
    save.run(async () => {
      if (!form.texts.name.trim()) return { tone: 'danger', text: t('adminFoodDetail.status.nameRequired') };
      // Checked before sending, so a number field that cannot be read stops the save with a
      // message.
      if (hasUnreadable(form.texts)) return { tone: 'danger', text: t('app.form.implausible') };
      await saveFood(food.id, form.texts);
      await reload();
      form.dropSent();
      return { tone: 'success', text: t('adminFoodDetail.status.saved') };
    });

  // Started only from the confirmation, never directly by the button.
  const handleDelete = () =>
    removal.run(async () => {
      await deleteFood(food.id);
      // The user may have left while the deletion was running; going back then would close
      // whichever screen is open now.
      if (navigation.isFocused()) navigation.goBack();
      // No outcome to show, because the screen is being left. A failure still gets its text
      // through useAction.
      return undefined;
    });

  const confirmDelete = () =>
    confirm(t('adminFoodDetail.delete.title'), t('adminFoodDetail.delete.body'), {
      text: t('adminFoodDetail.actions.delete'),
      style: 'destructive',
      onPress: handleDelete,
    });

  // The two outcome lines are independent, so a failed deletion does not replace the message of an
  // earlier save.
  return (
    <Form form={form} onSubmit={handleSave}>
      <SectionCard title={t('adminFoodDetail.foodInfo')}>
        <TextField {...field('name')} />
        <FieldRow>
          <TextField inputMode="decimal" {...field('avgCalories')} />
          <TextField inputMode="decimal" {...field('avgPortion')} />
        </FieldRow>
        <FieldRow>
          <TextField inputMode="numeric" {...field('sampleCount')} />
          <TextField inputMode="decimal" {...field('confidence')} />
        </FieldRow>
        <TextField autoCapitalize="none" {...field('model')} />
        <TextField lines={3} maxLength={2000} {...field('ingredients')} />
        <TextField lines={3} maxLength={2000} {...field('notes')} />
      </SectionCard>
      <SectionCard title={t('adminFoodDetail.recordSummary')}>
        <ValueRows>
          <ValueRow label={t('adminFoodDetail.summary.slug')} value={food.foodSlug || UNKNOWN} />
          {(['createdAt', 'updatedAt', 'lastUsedAt'] as const).map((key) => (
            <ValueRow key={key} label={t(`adminFoodDetail.summary.${key}`)} value={formatDateTime(food[key])} />
          ))}
        </ValueRows>
      </SectionCard>
      <ButtonRow>
        <RaisedButton
          type="submit"
          busy={save.isBusy}
          busyLabel={t('adminFoodDetail.actions.saving')}
          disabled={removal.isBusy}
        >
          {t('common.save')}
        </RaisedButton>
        <RaisedButton
          tone="danger"
          busy={removal.isBusy}
          busyLabel={t('adminFoodDetail.actions.deleting')}
          disabled={save.isBusy}
          onClick={confirmDelete}
        >
          {t('adminFoodDetail.actions.delete')}
        </RaisedButton>
      </ButtonRow>
      <OutcomeLine of={save.outcome} />
      <OutcomeLine of={removal.outcome} />
    </Form>
  );
}
