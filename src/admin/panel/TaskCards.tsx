/*
 * Adds, edits and deletes daily tasks through one form and the list below it. `editing` decides
 * what the form does: when it is set, a submit updates that task, and when it is undefined, a
 * submit adds a new one. Saving and deleting run through the same action, so they share one
 * outcome line, and both read the list again once the store has changed.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import {
  type DailyTask,
  deleteDailyTask,
  getDailyTasks,
  saveDailyTask,
  taskText,
  updateDailyTask,
} from '../../core/records/games/dailyTasks.ts';
import { parseAmount } from '../../shared/numbers.ts';
import { Form } from '../../ui/forms/Form.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { OutcomeLine, useAction } from '../Outcome.tsx';

/**
 * Field values are texts, so the reward is one too. This is both the first state of the form and
 * what `reset` writes back after a save, a cancel or the deletion of the task being edited.
 */
const EMPTY = { title: '', description: '', reward: '25' };

export function TaskCards() {
  const { t } = useTranslation();
  const tasks = useScreenData({ read: getDailyTasks });
  const form = useForm(EMPTY);
  // `shown` keeps the texts as they were put into the form, so that `textOf` can tell an untouched
  // field from a changed one. `task` holds the stored texts to fall back on.
  const [editing, setEditing] = useState<{ task: DailyTask; shown: typeof EMPTY }>();
  const change = useAction(t('app.error.body'));

  function reset() {
    form.write(EMPTY);
    setEditing(undefined);
  }

  /** A built-in text stays as it is stored, unless it was changed: the form shows it in the interface language. */
  function textOf(name: 'title' | 'description') {
    // Each field is judged by itself: with a new title and an untouched description, the title is
    // saved as typed and the description as `editing.task` holds it. When a task is being added,
    // the trimmed text is used.
    const text = form.texts[name].trim();
    return editing && text === editing.shown[name] ? editing.task[name] : text;
  }

  const handleSaveTask = () =>
    change.run(async () => {
      const task = {
        title: textOf('title'),
        description: textOf('description'),
        reward: parseAmount(form.texts.reward) ?? 0,
      };
      // Leaves before the store is touched and before `reset`, so the typed texts and the current
      // edit stay in place to be completed. Blanks alone count as missing, because the texts were
      // trimmed.
      if (!task.title || !task.description) return { tone: 'danger', text: t('app.admin.taskMissing') };
      // The form is cleared only after the write. If the write throws, the lines below are skipped
      // and nothing typed is lost.
      await (editing ? updateDailyTask(editing.task.id, task) : saveDailyTask(task));
      reset();
      await tasks.reread();
    });

  function handleEditTask(task: DailyTask) {
    // The same object goes to the form and to `editing`. If the two differed, `textOf` would take
    // an untouched field for a changed one and store its translated text.
    const shown = {
      title: taskText(task, 'title'),
      description: taskText(task, 'description'),
      reward: `${task.reward || 0}`,
    };
    setEditing({ task, shown });
    form.write(shown);
    form.element.current?.querySelector('input')?.focus();
  }

  const handleDeleteTask = (id: string) =>
    change.run(async () => {
      await deleteDailyTask(id);
      // Without this, a submit after deleting the task under edit would update an id that is gone.
      // Deleting another task leaves the edit as it is.
      if (id === editing?.task.id) reset();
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
            {t(editing ? 'adminDashboard.actions.updateDailyTask' : 'adminDashboard.actions.addDailyTask')}
          </RaisedButton>
          {editing && (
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
              title={taskText(task, 'title')}
              line={taskText(task, 'description')}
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
