import { expect, test } from 'vitest';
import { phone } from '../../../phone/index.ts';
import { faultyStore, phoneIsFull } from '../../../phone/testing.ts';
import { getLocalProfile, saveProfileAvatar } from './profile.ts';

test('an avatar that could not be queued is not stored either', async () => {
  phone.store = faultyStore((operation, keys) =>
    operation === 'write' && keys.includes('VE_SYNC_QUEUE') ? phoneIsFull() : undefined,
  );
  await expect(saveProfileAvatar('7', 'avatar_yogi', '🧘')).rejects.toThrow('full');
  expect(await getLocalProfile()).toEqual({});
});
