/*
 * Runs the task functions on an empty in-memory store with the clock at one minute to midnight.
 * One group of tests follows the list of tasks through saving, changing and deleting, above all
 * how a title becomes a code. The other completes tasks and checks the answers against the points
 * that arrive in the score ledger.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { getVelmoraScore } from '../daily/scoreLedger.ts';
import {
  completeDailyTask,
  type DailyTask,
  deleteDailyTask,
  getDailyTaskCompletions,
  getDailyTasks,
  saveDailyTask,
  updateDailyTask,
} from './dailyTasks.ts';

beforeEach(() => {
  // Late enough that two minutes later, at 00:01, another day has begun.
  vi.useFakeTimers({ now: new Date(2026, 2, 28, 23, 59), toFake: ['Date'] });
  phone.store = memoryStore();
});
afterEach(() => {
  vi.useRealTimers();
});

const input = { title: 'Yürü', description: '', reward: 5 };
/**
 * Lifetime points, because they do not start again at midnight as those of the day do.
 */
const pointsOf = async (userId: string) => (await getVelmoraScore(userId)).lifetime;

test('the first tasks come back no more once they are deleted', async () => {
  // Newest first: task-2 was created ten minutes after task-1.
  expect((await getDailyTasks()).map(({ id }) => id)).toEqual(['task-2', 'task-1']);
  await deleteDailyTask('task-1');
  expect(await deleteDailyTask('task-2')).toEqual([]);
  // A stored empty list is not the same as nothing stored, which would bring the initial tasks
  // back.
  expect(await getDailyTasks()).toEqual([]);
});

test.each([
  { title: ' 10 bardak su iç ', code: '10-bardak-su-i', why: 'letters outside a to z separate' },
  { title: 'Şu ölçü', code: 'u-l', why: 'also at both ends' },
  { title: 'çöş', code: null, why: 'nothing left' },
])('the code of "$title": $why', async ({ title, code }) => {
  // The new task comes first, as the faked date is later than that of the built-in ones.
  const [task] = (await saveDailyTask({ ...input, title })) as [DailyTask];
  expect(task.code).toBe(code ?? task.id);
  // "Öç" leaves no plain letter for a code, so the task keeps the one it has.
  const [changed] = await updateDailyTask(task.id, { title: ' Öç ', description: ' a ', reward: Number.NaN });
  expect(changed).toMatchObject({ title: 'Öç', code: task.code, description: 'a', reward: 0 });
});

test('a built-in task keeps its code until it gets another title', async () => {
  const change = async (title: string) => {
    const tasks = await updateDailyTask('task-2', { title, description: 'x', reward: 40 });
    return tasks.find(({ id }) => id === 'task-2')?.code;
  };
  // The title is unchanged, so no code is made from it; otherwise this would be
  // "3000-adim-yuruyus".
  expect(await change('3000 adim yuruyus')).toBe('walk-3k');
  expect(await change('4000 adim')).toBe('4000-adim');
});

test('a task pays each user once a day, also when tapped twice at once', async () => {
  const [task] = (await getDailyTasks()) as [DailyTask];
  // Both taps of user 7 start before either is stored. Only the check inside the write lets the
  // second see the first and earn 0.
  const answers = await Promise.all(['7', '7', '8'].map((userId) => completeDailyTask(task, userId)));
  expect(answers.map(({ reward }) => reward)).toEqual([30, 0, 30]);
  expect(answers[1]?.alreadyCompleted).toBe(true);
  vi.setSystemTime(new Date(2026, 2, 29, 0, 1));
  expect(await completeDailyTask(task, '7')).toEqual({ alreadyCompleted: false, reward: 30 });
  expect([await pointsOf('7'), await pointsOf('8')]).toEqual([60, 30]);
});

test('a completion whose points could not be stored is none, and can be tried again', async () => {
  const [task] = (await getDailyTasks()) as [DailyTask];
  // Completion and points go to the store in one write, so its failure must leave neither behind.
  const write = vi.spyOn(phone.store, 'setMany').mockRejectedValue(new Error('full'));
  await expect(completeDailyTask(task, '7')).rejects.toThrow('full');
  write.mockRestore();
  expect(await getDailyTaskCompletions()).toEqual([]);
  expect(await completeDailyTask(task, '7')).toMatchObject({ reward: 30 });
  expect(await pointsOf('7')).toBe(30);
});
