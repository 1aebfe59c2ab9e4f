/*
 * Manages the administrator's menu foods: a chosen section, a form with name and calories, and a
 * list of what is stored. Saving checks the texts, writes the food and clears the form; deleting
 * asks first. Both then read the foods again instead of patching the list on the screen, so the
 * rows and the count come from the records.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { deleteFoodRecord, type FoodRecord } from '../../core/records/nutrition/foods.ts';
import { MENU_SECTION_KEYS } from '../../nutrition/menuItems.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { parseAmount } from '../../shared/numbers.ts';
import { ChoiceChips } from '../../ui/forms/ChoiceChips.tsx';
import { Form } from '../../ui/forms/Form.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { FieldRow, TextField } from '../../ui/forms/TextField.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import css from '../lists.module.css';
import { NewestOf } from '../NewestOf.tsx';
import { confirm } from './confirm.ts';
import { DEFAULT_SECTION, loadAdminHungryFoods, saveMenuFood, sectionOf } from './menuFoods.ts';

/**
 * Limits the rows drawn, not the count: with 42 foods the list has 30 rows, while the count text
 * gets 42 and NewestOf gets both numbers.
 */
const SHOWN_FOODS = 30;
/**
 * Both the starting texts and what the form returns to after a save. The section is not part of
 * it, so it stays chosen for the next food.
 */
const EMPTY = { name: '', calories: '' };

export function MenuFoodsCard() {
  const { t } = useTranslation();
  const text = (key: string, values = {}) => t(`adminDashboard.hungryManager.${key}`, values);
  const sectionName = (key: string) => t(`hungry.menuSections.${key}`);
  const { data: foods = [], reread } = useScreenData({ read: loadAdminHungryFoods });
  const form = useForm(EMPTY);
  const [section, setSection] = useState(DEFAULT_SECTION);

  const handleSaveHungryFood = () =>
    form.send(async () => {
      const name = form.texts.name.trim();
      // Text without a readable amount becomes 0 and is refused below. Rounding comes before the
      // test, so 0.4 becomes 0 and is refused, while 0.5 becomes 1 and passes; 249.6 is stored as
      // 250.
      const calories = Math.round(parseAmount(form.texts.calories) ?? 0);
      if (!name || calories < 1) {
        // One field is marked at a time. With both missing it is the name; calories are marked
        // only once there is a name.
        return form.refuse({
          title: text('missingTitle'),
          body: text('missingBody'),
          fields: [name ? 'calories' : 'name'],
        });
      }
      // The awaited result serves as the success flag, so saveMenuFood has to resolve to something
      // truthy when it has stored the food. On failure the return comes before the form is
      // cleared, and the typed texts remain for another try.
      if (!(await logErrors('[Admin] menu food not saved:', saveMenuFood(name, calories, section)))) {
        return phone.dialogs.alert(text('errorTitle'), text('errorBody'));
      }
      form.write(EMPTY);
      await reread();
      // The name comes from the constant above, since the form is already empty by now. The dialog
      // is not awaited, so the submit can end while it is still open.
      void phone.dialogs.alert(text('savedTitle'), text('savedBody', { name, section: sectionName(section) }));
    });

  // A food without a name is called by a general label, so the question still reads as a sentence.
  const handleDeleteHungryFood = ({ id, name }: FoodRecord) =>
    confirm(t('adminDashboard.actions.delete'), text('deleteConfirm', { name: name || text('itemLabel') }), {
      text: t('adminDashboard.actions.delete'),
      style: 'destructive',
      // The new read is chained to the deletion, so it runs only when that succeeded. A failure is
      // logged and the list stays as it was.
      onPress: () => void logErrors('[Admin] menu food not deleted:', deleteFoodRecord(id).then(reread)),
    });

  // The section chips belong to the form in meaning but stand outside it, with a state of their
  // own that the save reads. Each row takes its section from sectionOf and not from a field of the
  // record.
  return (
    <SectionCard title={text('title')} hint={text('hint')}>
      <StatusLine>{t('app.admin.foodsStayHere')}</StatusLine>
      <ChoiceChips
        label={text('title')}
        chips={MENU_SECTION_KEYS.map((value) => ({ value, label: sectionName(value) }))}
        selected={section}
        onSelect={setSection}
      />
      <Form form={form} onSubmit={handleSaveHungryFood}>
        <FieldRow>
          <TextField label={text('namePlaceholder')} {...form.field('name')} />
          <TextField label={text('caloriesPlaceholder')} inputMode="decimal" {...form.field('calories')} />
        </FieldRow>
        <RaisedButton type="submit" busy={form.isBusy} busyLabel={t('adminDashboard.common.saving')}>
          {text('addAction')}
        </RaisedButton>
      </Form>
      <p className={css.note}>{foods.length > 0 ? text('countHint', { count: foods.length }) : text('empty')}</p>
      {foods.length > 0 && (
        <RowList label={text('title')}>
          {foods.slice(0, SHOWN_FOODS).map((food) => (
            <ListRow
              key={food.id}
              title={food.name}
              line={`${sectionName(sectionOf(food))} • ${formatNumber(food.calories)} ${t('common.kcal')}`}
              value={
                <RaisedButton small look="soft" tone="light" onClick={() => handleDeleteHungryFood(food)}>
                  {t('adminDashboard.actions.delete')}
                </RaisedButton>
              }
            />
          ))}
        </RowList>
      )}
      <NewestOf total={foods.length} shown={SHOWN_FOODS} />
    </SectionCard>
  );
}
