/*
 * Checks in a real browser which food a lane feeds when pointer events and clicks land on
 * different elements, and that clicks without a pointer work, too.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { showScreen } from '../../ui/testing.tsx';
import { FoodMenuLane } from './FoodMenuLane.tsx';

/**
 * Matches the start of the name, since type and figures follow it. Roles skip the hidden copy, so
 * one card is found.
 */
const card = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}`) });
const send = (element: Element, type: string, pointerId = 5) =>
  element.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId }));

test('the card that was touched is fed, wherever the lane has moved it when the finger lifts', async () => {
  const fed: string[] = [];
  const onFeed = vi.fn(({ id }) => void fed.push(id));
  await showScreen(() => <FoodMenuLane kind="healthy" onFeed={onFeed} />, {});
  const [apple, carrot] = [card('Apple').element(), card('Carrot').element()];
  send(apple, 'pointerdown');
  // Same pointer id as the press on the apple, so the apple is fed.
  send(carrot, 'click');
  send(carrot, 'pointerdown');
  send(apple.closest('ul') as Element, 'click'); // between two cards
  expect(fed).toEqual(['food-elma', 'food-havuc']);

  (apple as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  (carrot as HTMLElement).click(); // as a screen reader does
  expect(fed).toEqual(['food-elma', 'food-havuc', 'food-elma', 'food-havuc']);
});
