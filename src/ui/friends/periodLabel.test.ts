import type { TFunction } from 'i18next';
import { expect, test } from 'vitest';
import { periodLabel } from './periodLabel.ts';

type Catalogue = { profileScreen: Record<string, string> };
const catalogues = import.meta.glob<Catalogue>('../../locales/??.json', { eager: true, import: 'default' });

test('no language labels the start or the end with an example date', () => {
  const labels = Object.values(catalogues).flatMap(({ profileScreen }) => {
    const t = ((key: string) => profileScreen[key.replace('profileScreen.', '')]) as TFunction;
    return [periodLabel('Start', t), periodLabel('End', t)];
  });
  expect(labels).toHaveLength(60);
  expect(labels).toContain('Beginn');
  expect(labels.filter((label) => !label || /\d/.test(label))).toEqual([]);
});
