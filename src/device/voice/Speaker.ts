import { phone } from '../../phone/index.ts';
import { VoiceSettingsManager } from './VoiceSettingsManager.ts';
import { DEFAULT_VOICE_SETTINGS } from './voiceSettings.ts';

const NORMAL_RATE = DEFAULT_VOICE_SETTINGS.speechRate;

/** How long a text may take before it counts as over, in case the engine never says so. */
export const speakingLimitMs = (text: string, speechRate = NORMAL_RATE) =>
  Math.max(2500, 110 * text.length) * Math.max(1, NORMAL_RATE / speechRate);

interface Utterance {
  /** Resolves once the engine has taken the text; a refusal rejects. */
  taken: Promise<void>;
  /** Whether it was spoken to its end: false when it was cut off, failed or took too long. */
  spokenWhole: Promise<boolean>;
}

/** The phone's one voice. A new utterance cuts off what is being said, so nothing is ever said over something else. */
export class Speaker {
  private current: { spokenWhole: Promise<boolean>; end(spokenWhole: boolean): void } | undefined;
  /** The engine has a text of which it has not reported the end. */
  private isEngineBusy = false;

  say(text: string): Utterance {
    const stopped = this.current || this.isEngineBusy ? this.stop() : undefined;
    const { promise: spokenWhole, resolve } = Promise.withResolvers<boolean>();
    const cleanUp: (() => void)[] = [];
    const mine = {
      spokenWhole,
      end: (whole: boolean) => {
        for (const undo of cleanUp.splice(0)) undo();
        if (this.current === mine) this.current = undefined;
        resolve(whole);
      },
    };
    this.current = mine;

    const handOver = async () => {
      await stopped;
      if (this.current !== mine) return;
      const { speech } = phone;
      if (!speech) throw new Error('This phone has no speech engine');

      const endings = new Map<number, boolean>(); // an end may be reported before `speak` has answered
      let id: number | undefined;
      const checkForEnd = () => {
        const whole = id === undefined ? undefined : endings.get(id);
        if (whole === undefined || this.current !== mine) return;
        this.isEngineBusy = false;
        mine.end(whole);
      };
      for (const event of ['finish', 'cancel', 'error'] as const) {
        const listener = speech.on(event, (ended) => {
          endings.set(ended, event === 'finish');
          checkForEnd();
        });
        cleanUp.push(() => listener.remove());
      }
      const { volume, speechRate } = VoiceSettingsManager.getSettings();
      const limit = setTimeout(mine.end, speakingLimitMs(text, speechRate), false);
      cleanUp.push(() => clearTimeout(limit));
      this.isEngineBusy = true;
      id = await speech.speak(text, { volume });
      checkForEnd();
    };
    const taken = handOver();
    taken.catch(() => mine.end(false));
    return { taken, spokenWhole };
  }

  isSpeaking(): boolean {
    return this.current !== undefined;
  }

  /** Falls silent at once. */
  async stop(): Promise<void> {
    this.current?.end(false);
    this.isEngineBusy = false;
    await phone.speech?.stop().catch(() => {});
  }

  /** Resolves when nothing is being said. */
  async silence(): Promise<void> {
    while (this.current) await this.current.spokenWhole;
  }
}
