import { useTranslation } from 'react-i18next';
import { formatNumber, formatPoints } from '../../core/i18n/format.ts';
import {
  completeDailyTask,
  DAILY_TASK_KEYS,
  type DailyTask,
  getDailyTaskCompletions,
  getDailyTasks,
  isCompletedToday,
  taskText,
} from '../../core/records/games/dailyTasks.ts';
import { BadgeVoiceModule } from '../../device/voice/voiceModules.ts';
import { phone } from '../../phone/index.ts';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from './GunlukGorevler.module.css';

const PICTURES = new Map([
  ['water-10', '💧'],
  ['walk-3k', '🚶'],
]);

async function loadPage({ id: userId }: { id: string }) {
  const [tasks, completions] = await Promise.all([getDailyTasks(), getDailyTaskCompletions()]);
  const today = completions.filter((one) => one.userId === userId && isCompletedToday(one));
  return tasks.map((task) => ({ task, userId, isDone: today.some(({ taskId }) => taskId === task.id) }));
}

export default function GunlukGorevler() {
  const { t } = useTranslation();
  const status = useScreenData({ read: loadPage, watch: DAILY_TASK_KEYS });
  const rows = status.data;
  if (!rows) return <PendingState page of={status} />;
  const done = rows.filter(({ isDone }) => isDone).length;
  const summary = t('tasks.summary', { done: formatNumber(done), total: formatNumber(rows.length) });
  return (
    <ScreenBody title={t('tasks.title')} subtitle={t('tasks.subtitle')}>
      <SectionCard title={summary}>
        {rows.length > 0 ? (
          <ProgressBar share={done / rows.length} label={summary} size="thick" color="var(--success)" />
        ) : (
          <EmptyState picture="🎯" text={t('tasks.empty')} />
        )}
      </SectionCard>
      {rows.map((row) => (
        <TaskCard key={row.task.id} {...row} />
      ))}
    </ScreenBody>
  );
}

function TaskCard({ task, userId, isDone }: { task: DailyTask; userId: string; isDone: boolean }) {
  const { t } = useTranslation();
  const { isBusy, run } = useBusy();
  const title = taskText(task, 'title');
  const tell = (text: string) => phone.dialogs.alert(t('common.appName'), text);

  async function tamamla() {
    const answer = await completeDailyTask(task, userId).catch((error) => console.warn('[Tasks] not saved:', error));
    if (!answer) return void tell(t('tasks.error'));
    if (answer.alreadyCompleted) return void tell(t('tasks.alreadyCompleted'));
    void BadgeVoiceModule.onDailyTaskCompleted(title, answer.reward);
    void tell(t('tasks.completionSuccess', { reward: formatPoints(answer.reward) }));
  }

  return (
    <SectionCard>
      <div className={css.task}>
        <span className={css.picture} aria-hidden="true">
          {PICTURES.get(task.code) ?? '🎯'}
        </span>
        <div>
          <h2>{title}</h2>
          <p>{taskText(task, 'description')}</p>
          <p className={css.reward}>{t('tasks.rewardLine', { reward: formatPoints(task.reward) })}</p>
        </div>
      </div>
      <div className={css.actions}>
        <RaisedButton disabled={isDone} busy={isBusy} onClick={() => run(tamamla)}>
          {t('tasks.complete')}
        </RaisedButton>
        <Badge tone={isDone ? 'success' : 'slate'}>{t(isDone ? 'tasks.completedStatus' : 'tasks.pendingStatus')}</Badge>
      </div>
    </SectionCard>
  );
}
