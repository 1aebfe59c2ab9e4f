import { beforeAll, expect, test } from 'vitest';
import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { formatSocialFeedAction } from './feedSentence.ts';

beforeAll(textsReady);

test.each([
  [{ action: ' su hedefini tamamladi ' }, 'completed the water goal'],
  [{ event_type: 'walk_started', action: 'anything' }, 'started a walk'],
  [{ action: 'Baklava icin kalori yakma hedefini tamamladi' }, 'completed the calorie-burn goal for Baklava'],
  [{ event_type: 'burn_goal_completed', action: 'Simit' }, 'completed the calorie-burn goal for Simit'],
  [{ action: "<b>A & B</b> challenge'ini olusturdu" }, 'created the <b>A & B</b> challenge'],
  [
    { action: '$t(a) {{title}} baslikli basari hikayesini paylasti' },
    'shared the success story titled "$t(a) {{title}}"',
  ],
  [{ action: 'instagram paylasimi yapti' }, 'shared an update on Instagram'],
  [{ action: '{{x}} paylasimi yapti' }, 'shared an update on {{x}}'],
  [{ event_type: 'walk_completed', action: '2.50 km yuruyusu tamamladi' }, 'completed a 2.5 km walk'],
  [{ event_type: 'walk_completed', action: 'Simit icin yuruyusu tamamladi' }, 'completed a walk to burn off Simit'],
  [{ action: 'paylasimi yapti' }, 'paylasimi yapti'],
  [{}, ''],
])('%o reads "%s"', (item, sentence) => {
  expect(formatSocialFeedAction(item, i18n.t)).toBe(sentence);
});
