import { expect, test } from 'vitest';
import { pushMessages } from './worker.ts';

test('a push waits for the app to start, but never for the next user after a sign-out', () => {
  const heard: unknown[] = [];
  const send = (body: string) => pushMessages.put({ data: { body } });
  const enter = () => pushMessages.listen(({ data }) => heard.push(data?.body));
  send('early');
  const signedIn = enter();
  send('on time');
  signedIn.remove();
  send('late');
  enter();
  expect(heard).toEqual(['early', 'on time']);
});
