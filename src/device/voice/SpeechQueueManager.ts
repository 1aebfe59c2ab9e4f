import { isAlarmOn } from '../alarmOnly.ts';
import type { Speaker } from './Speaker.ts';
import { VoiceSettingsManager } from './VoiceSettingsManager.ts';
import { VOICE_EVENT_DEFINITIONS, VoicePriorityResolver, type VoiceQueueItem } from './voiceEvents.ts';
import { hashMessage } from './voiceSettings.ts';

const wasJustSpoken = ({ eventKey, message }: VoiceQueueItem) =>
  VoiceSettingsManager.hasSpoken(eventKey, VOICE_EVENT_DEFINITIONS[eventKey].cooldownSeconds, hashMessage(message));

/** Speaks the coach's messages one at a time, the most urgent first. */
export class SpeechQueueManager {
  private queue: VoiceQueueItem[] = [];
  private activeItem: VoiceQueueItem | null = null;
  private isRunning = false;
  private readonly speaker: Speaker;

  constructor(speaker: Speaker) {
    this.speaker = speaker;
  }

  getCurrentItem(): VoiceQueueItem | null {
    return this.activeItem;
  }

  async clearAndStop(): Promise<void> {
    this.queue = [];
    this.activeItem = null;
    if (!isAlarmOn()) await this.speaker.stop();
  }

  /** For the alarm's warning, which cuts off what is being said. A medicine is said again after it. */
  giveWay(): void {
    if (this.activeItem?.critical) this.queue.unshift(this.activeItem);
    this.activeItem = null;
  }

  /** Ends the warning, but not a medicine. What has waited meanwhile follows, unless it waited too long. */
  async goOnAfterAlarm(): Promise<void> {
    if (isAlarmOn()) return; // the next one
    if (!this.activeItem) await this.speaker.stop();
    void this.flush();
  }

  /** Returns at once; a message that is urgent enough cuts off the one being spoken and outlives only its equals. */
  enqueue(item: VoiceQueueItem): void {
    if (VoicePriorityResolver.shouldPreempt(this.activeItem, item)) {
      this.queue = this.queue.filter((waiting) => waiting.priority <= item.priority);
      this.activeItem = null;
      void this.speaker.stop();
    } else if (item.critical && !this.activeItem && this.speaker.isSpeaking() && !isAlarmOn()) {
      void this.speaker.stop(); // a direct message may last longer than a critical item can wait
    }
    this.queue = [...this.queue, item].sort((a, b) => a.priority - b.priority || a.createdAt - b.createdAt);
    void this.flush();
  }

  /** Speaks until the queue is empty. There is one run at a time, which also goes on after an item was cut off. */
  async flush(): Promise<void> {
    if (this.isRunning) return;
    this.isRunning = true;
    let previous: VoiceQueueItem | undefined;
    for (;;) {
      await this.speaker.silence(); // a screen's own message is heard out; events of this moment are sorted first
      const item = this.takeNext(previous);
      if (!item) break;
      this.activeItem = item;
      const ending = await this.speaker.say(item.message);
      if (this.activeItem === item) this.activeItem = null;
      if (ending === 'spoken') await this.remember(item);
      previous = item;
    }
    this.isRunning = false;
  }

  private takeNext(previous: VoiceQueueItem | undefined): VoiceQueueItem | undefined {
    // Medicines that are due at the same time are all heard, however many there are, and also after an alarm's warning.
    const outlastsWaiting = isAlarmOn() || previous?.critical;
    this.queue = this.queue.filter(
      (item) =>
        ((item.critical && outlastsWaiting) || !VoicePriorityResolver.shouldDropQueuedItem(item)) &&
        !wasJustSpoken(item),
    );
    const next = this.queue.find(({ critical }) => critical || !isAlarmOn());
    this.queue = this.queue.filter((item) => item !== next);
    return next;
  }

  private async remember({ eventKey, message }: VoiceQueueItem): Promise<void> {
    await VoiceSettingsManager.recordSpoken(eventKey, hashMessage(message)).catch((error) =>
      console.warn('[Voice] not remembered as spoken:', error),
    );
  }
}
