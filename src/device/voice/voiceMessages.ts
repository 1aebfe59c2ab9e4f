import { i18n, textsReady } from '../../core/i18n/i18n.ts';
import { type NewVoiceAdminTemplate, VoiceSettingsManager } from './VoiceSettingsManager.ts';
import { VOICE_EVENT_DEFINITIONS, type VoiceEventKey, type VoiceEventParams } from './voiceEvents.ts';

/** Fills `{name}`; a value that is missing leaves nothing in its place. */
export function fillTemplate(template: string, params: VoiceEventParams): string {
  const values = new Map<string, unknown>(Object.entries(params));
  return template.replace(/\{(\w+)\}/g, (_, name: string) => String(values.get(name) ?? ''));
}

const SUMMARY_OPENINGS: Partial<Record<VoiceEventKey, string>> = {
  onMorningSummaryReady: 'app.voice.morningOpening',
  onEveningSummaryReady: 'app.voice.eveningOpening',
};

/** A summary of the figures that there are. Its full sentence would say "you walked 0 steps" of a day without a count. */
function shortenedSummary(eventKey: VoiceEventKey, { steps, water, distance }: VoiceEventParams): string | undefined {
  const opening = SUMMARY_OPENINGS[eventKey];
  if (!opening || (steps && distance)) return undefined;
  return [
    i18n.t(opening),
    steps && i18n.t('app.voice.steps', { steps }),
    i18n.t('app.voice.water', { water: water ?? 0 }),
    distance && i18n.t('app.voice.distance', { distance }),
  ]
    .filter(Boolean)
    .join(' ');
}

export const VoiceMessageResolver = {
  /** The event's text: an administrator's wording in that language, else that of the interface language. */
  async resolve(eventKey: VoiceEventKey, params: VoiceEventParams = {}, languageCode?: string): Promise<string> {
    await Promise.all([VoiceSettingsManager.init(), textsReady()]);
    const template = VoiceSettingsManager.getTemplate(eventKey, languageCode ?? (i18n.language || 'en'));
    if (template?.messageTemplate) return fillTemplate(template.messageTemplate, params);
    const shortened = shortenedSummary(eventKey, params);
    if (shortened) return shortened;
    const { messageKey } = VOICE_EVENT_DEFINITIONS[eventKey];
    const text = i18n.t(messageKey, { ...params });
    return text && text !== messageKey ? text : i18n.t(messageKey, { ...params, lng: 'en' });
  },
};

/** The administrators' wordings of the coach's messages. @public */
export const VoiceAdminContentService = {
  async listTemplates() {
    await VoiceSettingsManager.init();
    return VoiceSettingsManager.listAdminTemplates();
  },
  async listTemplatesForEvent(eventKey: VoiceEventKey) {
    const templates = await VoiceAdminContentService.listTemplates();
    return templates.filter((template) => template.eventKey === eventKey);
  },
  saveTemplate: (template: NewVoiceAdminTemplate) => VoiceSettingsManager.saveAdminTemplate(template),
  preview: (eventKey: VoiceEventKey, languageCode: string, params: VoiceEventParams) =>
    VoiceMessageResolver.resolve(eventKey, params, languageCode),
};
