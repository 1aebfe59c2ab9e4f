/*
 * Keeps the list of tasks and the record of who completed which one, and pays the points for it.
 * Changes to the tasks go through `changeTasks`, which rewrites the stored list and returns it
 * newest first. A completion takes another way: it is handed to the score ledger, which stores it
 * together with the points, so that a task is paid once per user and day.
 */
import { toAmount } from '../../../shared/numbers.ts';
import { type Dated, getBusinessDayKey, getRecordDay } from '../../day/businessDay.ts';
import { i18n } from '../../i18n/i18n.ts';
import { declareKey } from '../../store/declarations.ts';
import { longList, readJSON, readSlot, type Slot, updateJSON } from '../../store/json.ts';
import { everybodysRows } from '../../store/owners.ts';
import { newestFirst } from '../../sync/rowList.ts';
import { earnVelmoraScore } from '../daily/scoreLedger.ts';

/** A task that administrators set for everybody. */
export interface DailyTask {
  id: string;
  /**
   * Made from the title, or equal to `id` when the title has no plain letter or digit.
   */
  code: string;
  title: string;
  description: string;
  /** Points. */
  reward: number;
  /**
   * Decides the place in the list, newest first.
   */
  createdAt: string;
  createdBy: string;
}

export interface DailyTaskCompletion extends Dated {
  taskId: string;
  userId: string;
  completedAt: string;
}

/**
 * Compares with the day at the moment of the call, so an answer kept by a caller is out of date
 * after midnight.
 */
export const isCompletedToday = (one: DailyTaskCompletion) =>
  getRecordDay(one, one.completedAt) === getBusinessDayKey();

/**
 * Saving a task beyond this number drops the oldest.
 */
const MOST_TASKS = 100;
/**
 * Counted over all users together. It has to be larger than what one day brings, as a row of today
 * that drops out no longer stops a second payment.
 */
const MOST_COMPLETIONS = 1000;

/** The tasks that a new phone begins with. */
const TASKS: Slot<DailyTask[]> = {
  key: 'VE_DAILY_TASKS',
  initial: [
    {
      id: 'task-1',
      code: 'water-10',
      title: '10 bardak su ic',
      description: 'Bugun su hedefinin en az 10 bardagina ulas.',
      reward: 25,
      createdAt: '2026-03-19T08:00:00.000Z',
      createdBy: 'admin',
    },
    {
      id: 'task-2',
      code: 'walk-3k',
      title: '3000 adim yuruyus',
      description: 'Gun icinde en az 3000 adimlik yuruyus yap.',
      reward: 30,
      createdAt: '2026-03-19T08:10:00.000Z',
      createdBy: 'admin',
    },
  ],
};
const COMPLETIONS = longList<DailyTaskCompletion>(
  declareKey({ key: 'VE_DAILY_TASK_COMPLETIONS', atAccountChange: everybodysRows }),
);

/** A text of the task as it is shown: a built-in one in the interface language, until an administrator changes it. */
export function taskText(task: DailyTask, field: 'title' | 'description'): string {
  // Each field is compared on its own: with a new title and the old description, only the
  // description is still translated. The key uses the built-in code, since the task's own may have
  // changed along with its title.
  const builtIn = TASKS.initial.find(({ id }) => id === task.id);
  return builtIn && builtIn[field] === task[field] ? i18n.t(`tasks.items.${builtIn.code}.${field}`) : task[field];
}

/** What a screen that lists the tasks watches. */
export const DAILY_TASK_KEYS = [TASKS, COMPLETIONS];

/**
 * Applied on reading as well as after changes, so the stored order need not be relied on.
 */
const inOrder = (tasks: DailyTask[]) => newestFirst(tasks, (task) => task.createdAt);
const changeTasks = async (change: (tasks: DailyTask[]) => DailyTask[]) =>
  inOrder(await updateJSON(TASKS.key, TASKS.initial, change));

/** The title in plain letters and digits, "3000-adim"; empty when it has none. */
const toCode = (title: string) =>
  title
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');

/**
 * The initial tasks stand in only while nothing is stored; a list emptied by deleting stays empty.
 */
export const getDailyTasks = async () => inOrder(await readJSON(TASKS.key, TASKS.initial));

type TaskInput = Pick<DailyTask, 'title' | 'description' | 'reward'>;

export function saveDailyTask(input: TaskInput): Promise<DailyTask[]> {
  const now = new Date();
  // Also serves as the code for a title such as "çöş", which yields none.
  const id = `task-${now.getTime()}`;
  const task = { ...input, id, code: toCode(input.title) || id, createdAt: now.toISOString(), createdBy: 'admin' };
  // Sorted before the cut, so that with 100 tasks stored it is the oldest that goes.
  return changeTasks((tasks) => [task, ...inOrder(tasks)].slice(0, MOST_TASKS));
}

/**
 * The code follows the title only if that really changed and yields one: "3000 adim yuruyus" keeps
 * "walk-3k", "4000 adim" gives "4000-adim". An unknown `id` changes nothing, and a reward that is
 * no number becomes 0.
 */
export const updateDailyTask = (id: string, { title, description, reward }: TaskInput): Promise<DailyTask[]> =>
  changeTasks((tasks) =>
    tasks.map((task) =>
      task.id === id
        ? {
            ...task,
            // A built-in task has its picture by its code.
            code: (title.trim() !== task.title && toCode(title)) || task.code,
            title: title.trim(),
            description: description.trim(),
            reward: Number(reward) || 0,
          }
        : task,
    ),
  );

/**
 * Completions of the task stay recorded, and so do the points paid for them.
 */
export const deleteDailyTask = (id: string): Promise<DailyTask[]> =>
  changeTasks((tasks) => tasks.filter((task) => task.id !== id));

/**
 * The rows of all users and days that are still kept; a caller has to pick by `userId` and
 * `isCompletedToday`.
 */
export const getDailyTaskCompletions = () => readSlot(COMPLETIONS);

/** Awards the task's points, once for each user and day. */
export async function completeDailyTask(
  task: DailyTask,
  userId: string,
): Promise<{ alreadyCompleted: boolean; reward: number }> {
  // One instant for both the time and the day key, so they cannot fall on different sides of
  // midnight.
  const now = new Date();
  const completion = { taskId: task.id, userId, completedAt: now.toISOString(), dayKey: getBusinessDayKey(now) };
  const isSame = (other: DailyTaskCompletion) =>
    other.taskId === task.id && other.userId === userId && isCompletedToday(other);
  // Set inside the callback below, so both hold the outcome only after the write has been awaited.
  let alreadyCompleted = false;
  let reward = 0;
  // The check belongs inside the callback, which gets the list as stored at the time of the write.
  // Of two taps at once on a task worth 30, the first adds its row and earns 30, the second finds
  // that row and earns 0. Checked beforehand, both would see no row. If the write fails, the call
  // rejects and neither row nor points are kept.
  await earnVelmoraScore<[DailyTaskCompletion[]]>(userId, [COMPLETIONS], (completions) => {
    alreadyCompleted = completions.some(isSame);
    reward = alreadyCompleted ? 0 : toAmount(task.reward);
    return {
      records: [alreadyCompleted ? completions : [completion, ...completions].slice(0, MOST_COMPLETIONS)],
      award: { totalDelta: reward, breakdown: { tasks: reward }, source: 'daily_task', syncToServer: true },
    };
  });
  // A task worth 0 is recorded too, so `alreadyCompleted`, not a reward of 0, tells a repeat.
  return { alreadyCompleted, reward };
}
