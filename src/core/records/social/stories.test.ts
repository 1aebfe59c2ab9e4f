import { beforeEach, expect, test } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { getSyncQueue } from '../../sync/syncQueue.ts';
import { getStories, saveExitRating, saveStory } from './stories.ts';

beforeEach(() => {
  phone.store = memoryStore();
});

test('stories begin with the sample, and each new one is sent', async () => {
  expect(await getStories('0')).toMatchObject([{ id: 'story-1', userName: 'Deniz' }]);
  const story = { userId: '1007', userName: 'Ayşe', title: 'Su', story: '10 bardak', rating: 5 };
  expect(await saveStory(story)).toMatchObject([{ ...story, syncStatus: 'pending' }, { id: 'story-1' }]);
  await saveStory({ ...story, userId: '0' });
  const shownTo = async (userId: string) => (await getStories(userId)).map((shown) => shown.userId);
  expect(await shownTo('0')).toEqual(['0', '42']); // who signs out leaves nothing to read
  expect(await shownTo('1007')).toEqual(['1007', '42']);
  await saveExitRating({ userId: '1007', rating: 4 });
  const sent = (await getSyncQueue()).map(({ endpoint, payload }) => [endpoint, payload.rating]);
  expect(sent).toEqual([
    ['/endpoints/exit_rating.php?action=create', 4],
    ['/endpoints/story.php?action=create', 5],
  ]);
});
