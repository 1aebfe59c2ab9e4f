import { NavigationContext } from '@react-navigation/core';
import type { ComponentProps } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { DAY_CHANGE_EVENT } from '../../core/day/dayChange.ts';
import { phone } from '../../phone/index.ts';
import { useOnShown } from './useOnShown.ts';

type Navigation = ComponentProps<typeof NavigationContext>['value'];

const inFront = { isFocused: () => true, addListener: () => () => {} } as unknown as Navigation;

function Screen({ load }: { load: Parameters<typeof useOnShown>[0] }) {
  useOnShown(load);
  return null;
}

test('what was asked for before midnight does not take the place of what was read after it', async () => {
  const drawn: string[] = [];
  const answers: (() => void)[] = [];
  const load = async (isShown: () => boolean) => {
    const day = answers.length === 0 ? 'yesterday' : 'today';
    await new Promise<void>((answer) => answers.push(answer));
    if (isShown()) drawn.push(day);
  };
  await render(
    <NavigationContext value={inFront}>
      <Screen load={load} />
    </NavigationContext>,
  );
  phone.events.emit(DAY_CHANGE_EVENT, '2026-05-04');
  for (const answer of answers.toReversed()) answer();
  await expect.poll(() => drawn).toEqual(['today']);
});
