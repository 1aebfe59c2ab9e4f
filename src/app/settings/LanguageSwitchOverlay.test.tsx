/*
 * Plays a failed language switch to the overlay by emitting the start and end events without
 * loading the language in between.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { LANGUAGE_SWITCH_EVENT, textsReady } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';
import { LanguageSwitchOverlay } from './LanguageSwitchOverlay.tsx';

test('a switch that failed goes without saying that it was completed', async () => {
  await textsReady();
  await render(<LanguageSwitchOverlay />);
  phone.events.emit(LANGUAGE_SWITCH_EVENT, { switching: true, language: 'de' });
  await expect.element(page.getByRole('status')).toBeVisible();

  // A wrong message might stand for a moment only, and a check after the overlay has gone would
  // miss it. The observer therefore collects the page's text at every batch of changes.
  const said: string[] = [];
  const watching = new MutationObserver(() => said.push(document.body.textContent ?? ''));
  watching.observe(document.body, { childList: true, characterData: true, subtree: true });
  phone.events.emit(LANGUAGE_SWITCH_EVENT, { switching: false, language: 'de' });
  await expect.element(page.getByRole('status')).not.toBeInTheDocument();
  watching.disconnect();
  expect(said.join()).not.toContain('Completed');
});
