import { expect, test } from 'vitest';
import {
  VOICE_EVENT_DEFINITIONS,
  type VoiceEventKey,
  VoicePriorityResolver,
  type VoiceQueueItem,
} from './voiceEvents.ts';
import { fillTemplate } from './voiceMessages.ts';

const anItem = (eventKey: VoiceEventKey, createdAt = 0): VoiceQueueItem => {
  const { priority, category, maxQueueDelayMs, critical = false } = VOICE_EVENT_DEFINITIONS[eventKey];
  return {
    id: '',
    eventKey,
    message: '',
    language: 'en',
    params: {},
    createdAt,
    priority,
    category,
    maxQueueDelayMs,
    critical,
  };
};

test.each<[active: VoiceEventKey, incoming: VoiceEventKey, cutsOff: boolean, why: string]>([
  ['onWalkStarted', 'onStepGoalReached', false, 'one step more urgent'],
  ['onWalkStarted', 'onWaterReminderNeeded', true, 'two steps more urgent'],
  ['onWaterReminderNeeded', 'onMedicationLate', true, 'one step, but critical'],
  ['onWaterReminderNeeded', 'onMorningSummaryReady', false, 'equally urgent'],
  ['onMedicationDue', 'onMedicationLate', false, 'medicines let each other finish'],
])('during %s, %s cuts it off: %s (%s)', (active, incoming, cutsOff) => {
  expect(VoicePriorityResolver.shouldPreempt(anItem(active), anItem(incoming))).toBe(cutsOff);
  expect(VoicePriorityResolver.shouldPreempt(null, anItem(incoming))).toBe(false);
});

test('a message is dropped once it has waited longer than its event allows', () => {
  const item = anItem('onMedicationDue', 1000);
  expect(VoicePriorityResolver.shouldDropQueuedItem(item, 16_000)).toBe(false);
  expect(VoicePriorityResolver.shouldDropQueuedItem(item, 16_001)).toBe(true);
});

test('a template is filled with what there is', () => {
  expect(fillTemplate('{goalName}: {count}! {badgeName}{constructor}', { goalName: 'Yürüyüş', count: 0 })).toBe(
    'Yürüyüş: 0! ',
  );
  expect(fillTemplate('{{level}}', { level: 3 })).toBe('{3}');
});
