import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { textsReady } from '../i18n/i18n.ts';
import { startBackend, startOffline } from '../records/testing.ts';
import { writeSessionKeys } from '../session/session.ts';
import { getSyncQueue } from '../sync/syncQueue.ts';
import {
  buildDailySocialReference,
  commentOnSocialFeedItem,
  createSocialEvent,
  createSocialShare,
  likeSocialFeedItem,
  useSosyalPaylasim,
} from './social.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const item = { feed_type: 'story', feed_id: 12 };
const startWalk = () =>
  createSocialEvent({
    eventType: 'walk_started',
    action: 'yuruyuse basladi',
    points: 12,
    referenceKey: buildDailySocialReference('1007', 'walk_started'),
  });
const waiting = async () => (await getSyncQueue()).map(({ entity }) => entity);

beforeEach(async () => {
  vi.useFakeTimers({ now: new Date(2026, 2, 28, 12), toFake: ['Date'] });
  startOffline();
  await writeSessionKeys([
    ['user-token', 'secret'],
    ['userId', '1007'],
    ['userEmail', 'ayse@mail.org'],
  ]);
});
afterEach(() => {
  vi.useRealTimers();
});

test('without a network each write waits, a like and a daily event once', async () => {
  const answers = [
    await likeSocialFeedItem(item),
    await likeSocialFeedItem(item),
    await startWalk(),
    await startWalk(),
  ];
  expect(answers[0]).toEqual({ success: true, liked_by_me: true, queued: true });
  expect(answers[3]).toEqual({ success: true, queued: true });
  await commentOnSocialFeedItem(item, 'Bravo');
  await commentOnSocialFeedItem(item, 'Bravo');
  expect(await waiting()).toEqual(['feed_comment', 'feed_comment', 'social_event', 'feed_like']);
  vi.setSystemTime(new Date(2026, 2, 29, 0, 1));
  await startWalk();
  expect((await waiting()).filter((entity) => entity === 'social_event')).toHaveLength(2);
});

describe('the backend’s answer', () => {
  test('reaches the feed', async () => {
    const sent = startBackend({ feed_like: { success: true, begeni: 4, liked_by_me: true } });
    expect(await likeSocialFeedItem(item)).toEqual({ success: true, begeni: 4, liked_by_me: true });
    await commentOnSocialFeedItem(item, 'Bravo');
    expect(sent.map(({ body }) => body)).toEqual([
      { feedType: 'story', feedId: 12, userId: '1007' },
      { feedType: 'story', feedId: 12, userId: '1007', userName: 'ayse@mail.org', comment: 'Bravo' },
    ]);
    expect(await waiting()).toEqual([]);
  });

  test.each([
    { answer: 401, queued: true, why: 'the session is over' },
    { answer: 503, queued: true, why: 'the backend is down' },
    { answer: 400, queued: false, why: 'a refusal' },
    { answer: { success: false, message: 'Cok uzun.' }, queued: false, why: 'a refusal in words' },
  ])('queues what may succeed later: $why', async ({ answer, queued }) => {
    startBackend({ php: answer });
    const [like, comment] = [likeSocialFeedItem(item), commentOnSocialFeedItem(item, 'x')];
    if (queued) expect([await like, await comment]).toMatchObject([{ queued }, { queued }]);
    else {
      await expect(like).rejects.toThrow();
      await expect(comment).rejects.toThrow(typeof answer === 'number' ? 'HTTP 400' : 'Cok uzun.');
    }
    const others = [await startWalk(), await createSocialShare('x', 'text')];
    expect(others.map((one) => one?.queued ?? false)).toEqual([queued, queued]);
    expect(await waiting()).toHaveLength(queued ? 4 : 0);
  });
});

test('a share is recorded whichever way the sheet ends; the demo user writes nothing', async () => {
  const titles: unknown[] = [];
  phone.share = {
    share: async ({ title }) => {
      titles.push(title);
      throw new Error('no sheet');
    },
  };
  const sent = startBackend();
  await textsReady();
  const { paylas } = useSosyalPaylasim();
  await paylas('x', '10 bardak su');
  expect(titles).toEqual(['Share your Velmora achievement on x']);
  expect(sent).toMatchObject([{ body: { user_id: '1007', platform: 'x', action: 'x paylasimi yapti' } }]);
  phone.store = memoryStore();
  await paylas('x', '10 bardak su');
  expect([await startWalk(), await likeSocialFeedItem(item)]).toEqual([null, null]);
  expect(sent).toHaveLength(1);
});
