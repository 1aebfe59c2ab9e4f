import { beforeEach, expect, test } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { memoryStore } from '../../../phone/memoryStore.ts';
import { getSyncQueue } from '../../sync/syncQueue.ts';
import { getStories, saveExitRating, saveStory } from './stories.ts';

beforeEach(() => {
  phone.store = memoryStore();
});

test('stories begin with the sample, and each new one is sent', async () => {
  expect(await getStories()).toMatchObject([{ id: 'story-1', userName: 'Deniz' }]);
  const story = { userId: '1007', userName: 'Ayşe', title: 'Su', story: '10 bardak', rating: 5 };
  expect(await saveStory(story)).toMatchObject([{ ...story, syncStatus: 'pending' }, { id: 'story-1' }]);
  await saveStory({ ...story, userId: '0' });
  await saveExitRating({ userId: '1007', rating: 4 });
  const sent = (await getSyncQueue()).map(({ endpoint, payload }) => [endpoint, payload.rating]);
  expect(sent).toEqual([
    ['/endpoints/exit_rating.php?action=create', 4],
    ['/endpoints/story.php?action=create', 5],
  ]);
});
