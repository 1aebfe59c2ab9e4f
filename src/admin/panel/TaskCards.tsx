import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { translateStored } from '../../core/i18n/storedTexts.ts';
import {
  type DailyTask,
  deleteDailyTask,
  getDailyTasks,
  saveDailyTask,
  updateDailyTask,
} from '../../core/records/games/dailyTasks.ts';
import { parseDecimal } from '../../shared/numbers.ts';
import { Form } from '../../ui/forms/Form.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { OutcomeLine, useAction } from '../Outcome.tsx';

const EMPTY = { title: '', description: '', reward: '25' };

export function TaskCards() {
  const { t } = useTranslation();
  const tasks = useScreenData({ read: getDailyTasks });
  const form = useForm(EMPTY);
  const [editingId, setEditingId] = useState<string>();
  const change = useAction(t('app.error.body'));

  function reset() {
    form.write(EMPTY);
    setEditingId(undefined);
  }

  const handleSaveTask = () =>
    change.run(async () => {
      const { title, description, reward } = form.texts;
      const task = { title: title.trim(), description: description.trim(), reward: parseDecimal(reward) ?? 0 };
      if (!task.title || !task.description) return { tone: 'danger', text: t('app.admin.taskMissing') };
      await (editingId ? updateDailyTask(editingId, task) : saveDailyTask(task));
      reset();
      await tasks.reread();
    });

  function handleEditTask({ id, title, description, reward }: DailyTask) {
    setEditingId(id);
    form.write({ title: translateStored(title), description: translateStored(description), reward: `${reward || 0}` });
    form.element.current?.querySelector('input')?.focus();
  }

  const handleDeleteTask = (id: string) =>
    change.run(async () => {
      await deleteDailyTask(id);
      if (id === editingId) reset();
      await tasks.reread();
      return undefined;
    });

  return (
    <>
      <SectionCard title={t('adminDashboard.tasks.addTitle')} hint={t('app.admin.tasksStayHere')}>
        <Form form={form} onSubmit={handleSaveTask}>
          <TextField label={t('adminDashboard.tasks.titlePlaceholder')} {...form.field('title')} />
          <TextField label={t('adminDashboard.tasks.descriptionPlaceholder')} {...form.field('description')} />
          <TextField
            label={t('adminDashboard.tasks.rewardPlaceholder')}
            inputMode="decimal"
            {...form.field('reward')}
          />
          <RaisedButton type="submit">
            {t(editingId ? 'adminDashboard.actions.updateDailyTask' : 'adminDashboard.actions.addDailyTask')}
          </RaisedButton>
          {editingId && (
            <RaisedButton look="soft" tone="light" onClick={reset}>
              {t('adminDashboard.actions.cancelEdit')}
            </RaisedButton>
          )}
        </Form>
        <OutcomeLine of={change.outcome} />
      </SectionCard>
      <SectionCard title={t('adminDashboard.tasks.activeTitle')}>
        <RowList label={t('adminDashboard.tasks.activeTitle')}>
          {tasks.data?.map((task) => (
            <ListRow
              key={task.id}
              title={translateStored(task.title)}
              line={translateStored(task.description)}
              value={formatNumber(task.reward, { signDisplay: 'always' })}
            >
              <RaisedButton small look="soft" tone="light" onClick={() => handleEditTask(task)}>
                {t('adminDashboard.actions.edit')}
              </RaisedButton>
              <RaisedButton small look="soft" tone="light" onClick={() => handleDeleteTask(task.id)}>
                {t('adminDashboard.actions.delete')}
              </RaisedButton>
            </ListRow>
          ))}
        </RowList>
      </SectionCard>
    </>
  );
}
