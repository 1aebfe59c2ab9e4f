import { useEffect, useRef, useState } from 'react';
import { getUserInfo } from '../../core/session/session.ts';
import { ReminderEngine, VoiceNotificationService, VoiceSettingsManager } from '../../device/voice/index.ts';
import type { VoiceSettings } from '../../device/voice/voiceSettings.ts';

type Change = (current: VoiceSettings) => Partial<VoiceSettings>;

/** The coach's settings: undefined until they are read, null when they cannot be. Each change is shown at once and stored at once. */
export function useVoiceSettings() {
  const [settings, setSettings] = useState<VoiceSettings | null>();
  const latest = useRef<VoiceSettings | null>(null);
  const writing = useRef(0);

  const show = (next: VoiceSettings) => {
    latest.current = next;
    setSettings(next);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: read once
  useEffect(() => {
    VoiceSettingsManager.init().then(show, (error) => {
      console.warn('[Voice] settings not read:', error);
      setSettings(null);
    });
  }, []);

  /** `change` builds on what is shown, so that two quick taps add up. */
  const persist = async (change: Change) => {
    if (!latest.current) return;
    const changes = change(latest.current);
    show({ ...latest.current, ...changes });
    writing.current += 1;
    try {
      await VoiceNotificationService.updateSettings(changes);
    } catch (error) {
      console.warn('[Voice] settings not stored:', error);
    }
    writing.current -= 1;
    if (writing.current === 0) show(VoiceSettingsManager.getSettings()); // what is not stored is not shown
    const { id } = await getUserInfo();
    await ReminderEngine.refreshDailySummarySchedules(id).catch(() => {});
  };

  return { settings, persist };
}
