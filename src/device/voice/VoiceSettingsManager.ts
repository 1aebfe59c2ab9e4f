import { getUserInfo } from '../../core/session/session.ts';
import { onUserChange } from '../../core/session/signOuts.ts';
import { changeValues, createId, type Slot, updateJSON, writeJSON } from '../../core/store/json.ts';
import { phone } from '../../phone/index.ts';
import type { VoiceEventKey } from './voiceEvents.ts';
import {
  DEFAULT_VOICE_SETTINGS,
  isQuietAt,
  mergeSettings,
  normalizeQuietHours,
  type VoiceCategory,
  type VoiceSettings,
} from './voiceSettings.ts';

/** A message that was spoken to its end. */
export interface SpokenEntry {
  eventKey: string;
  messageHash: string;
  /** Epoch milliseconds. */
  spokenAt: number;
}

/** An administrator's own wording of an event, with `{name}` placeholders. */
export interface VoiceAdminTemplate {
  id: string;
  eventKey: VoiceEventKey;
  languageCode: string;
  messageTemplate: string;
  enabled: boolean;
  createdAt: string;
  updatedAt: string;
}
export type NewVoiceAdminTemplate = Omit<VoiceAdminTemplate, 'id' | 'createdAt' | 'updatedAt'> &
  Partial<VoiceAdminTemplate>;

declare module '../../phone/contract.ts' {
  interface AppEvents {
    /** The user has changed the quiet hours. */
    ve_quiet_hours: undefined;
  }
}

const SETTINGS: Slot<Partial<VoiceSettings> | null> = { key: 'VE_VOICE_SETTINGS', initial: null };
const SPOKEN: Slot<SpokenEntry[] | null> = { key: 'VE_VOICE_SPOKEN_CACHE', initial: null };
const TEMPLATES: Slot<VoiceAdminTemplate[] | null> = { key: 'VE_VOICE_ADMIN_TEMPLATES', initial: null };

const MOST_SPOKEN = 80;

const listOf = <T>(stored: T[] | null): T[] => (Array.isArray(stored) ? stored : []);

/** What the coach remembers for the current user. Loaded once for each, then read synchronously from a cache. */
export class VoiceSettingsStore {
  private settings = DEFAULT_VOICE_SETTINGS;
  private spokenCache: SpokenEntry[] = [];
  private adminTemplates: VoiceAdminTemplate[] = [];
  private loading: Promise<void> | undefined;

  /** Loads everything at the first call. A failed read is tried again at the next one; damaged values count as absent. */
  async init(): Promise<VoiceSettings> {
    this.loading ??= this.load().catch((error) => {
      this.loading = undefined;
      throw error;
    });
    await this.loading;
    return this.settings;
  }

  /** The next call of `init` reads anew. */
  forget(): void {
    this.loading = undefined;
  }

  private async load(): Promise<void> {
    await getUserInfo(); // gives the stored values to their owner
    type Stored = [Partial<VoiceSettings> | null, SpokenEntry[] | null, VoiceAdminTemplate[] | null];
    const [settings, spoken, templates] = await changeValues<Stored>([SETTINGS, SPOKEN, TEMPLATES], (...all) => all);
    const merged = mergeSettings(settings);
    this.settings = { ...merged, quietHours: normalizeQuietHours(merged.quietHours) };
    this.spokenCache = listOf(spoken);
    this.adminTemplates = listOf(templates);
  }

  getSettings(): VoiceSettings {
    return this.settings;
  }

  /** Give `quietHours` and `categories` whole: what they leave out returns to the default. */
  async updateSettings(changes: Partial<VoiceSettings>): Promise<VoiceSettings> {
    await this.init();
    const stored = await updateJSON(SETTINGS.key, SETTINGS.initial, (before) =>
      mergeSettings({ ...before, ...changes }),
    );
    this.settings = mergeSettings(stored);
    if (changes.quietHours || 'quietHoursEnabled' in changes) phone.events.emit('ve_quiet_hours');
    return this.settings;
  }

  async recordSpoken(eventKey: string, messageHash: string, spokenAt = Date.now()): Promise<void> {
    await this.init();
    const withEntry = (entries: SpokenEntry[] | null) =>
      [{ eventKey, messageHash, spokenAt }, ...listOf(entries)].slice(0, MOST_SPOKEN);
    this.spokenCache = withEntry(this.spokenCache); // it was spoken, whether or not that can be stored
    await updateJSON(SPOKEN.key, SPOKEN.initial, withEntry);
  }

  /** From memory; without a hash any message of the event counts. */
  hasSpoken(eventKey: string, seconds: number, messageHash?: string): boolean {
    return this.spokenCache.some((entry) => {
      const ageMs = Date.now() - entry.spokenAt;
      return (
        entry.eventKey === eventKey &&
        (messageHash === undefined || entry.messageHash === messageHash) &&
        ageMs >= 0 && // or a clock once set ahead would silence the event until then
        ageMs < seconds * 1000
      );
    });
  }

  async wasRecentlySpoken(eventKey: string, seconds: number, messageHash?: string): Promise<boolean> {
    await this.init();
    return this.hasSpoken(eventKey, seconds, messageHash);
  }

  isCategoryEnabled(category: VoiceCategory): boolean {
    return this.settings.enabled && this.settings.categories[category] === true;
  }

  isInQuietHours(date = new Date()): boolean {
    return isQuietAt(this.settings, date);
  }

  async shouldUseVoiceOutput(): Promise<boolean> {
    const { notificationMode, headphonePriority } = await this.init();
    if (notificationMode === 'off' || notificationMode === 'notification_only') return false;
    if (!headphonePriority) return true;
    return (await phone.device.isHeadphonesConnected?.().catch(() => false)) ?? false;
  }

  shouldUseNotificationOutput(): boolean {
    return ['notification_only', 'notification_and_voice'].includes(this.settings.notificationMode);
  }

  getTemplate(eventKey: VoiceEventKey, languageCode: string): VoiceAdminTemplate | undefined {
    return this.adminTemplates.find(
      (template) => template.eventKey === eventKey && template.languageCode === languageCode && template.enabled,
    );
  }

  /** Takes the place of the event's template in that language. */
  async saveAdminTemplate(template: NewVoiceAdminTemplate): Promise<VoiceAdminTemplate> {
    await this.init();
    const now = new Date().toISOString();
    const saved = { id: createId('voice-template'), createdAt: now, updatedAt: now, ...template };
    const isReplaced = (other: VoiceAdminTemplate) =>
      other.id === saved.id || (other.eventKey === saved.eventKey && other.languageCode === saved.languageCode);
    const stored = await updateJSON(TEMPLATES.key, TEMPLATES.initial, (templates) => [
      saved,
      ...listOf(templates).filter((other) => !isReplaced(other)),
    ]);
    this.adminTemplates = listOf(stored);
    return saved;
  }

  listAdminTemplates(): VoiceAdminTemplate[] {
    return [...this.adminTemplates];
  }

  async resetSpokenCache(): Promise<void> {
    this.spokenCache = [];
    await writeJSON(SPOKEN.key, []);
  }

  /** These events may be spoken again at once. */
  async clearSpokenCacheForEvents(eventKeys: VoiceEventKey[]): Promise<void> {
    await this.init();
    const others = (entries: SpokenEntry[] | null) =>
      listOf(entries).filter((entry) => !(eventKeys as string[]).includes(entry.eventKey));
    this.spokenCache = others(this.spokenCache);
    await updateJSON(SPOKEN.key, SPOKEN.initial, others);
  }
}

export const VoiceSettingsManager = new VoiceSettingsStore();
onUserChange(() => VoiceSettingsManager.forget());
