/** The moods in their display order, each with its emoji. Its name is the text `mood.options.<id>`. */
export const MOOD_EMOJIS = {
  harika: '😄',
  normal: '😐',
  yorgun: '😔',
  stresli: '😡',
  uykulu: '😴',
  sinirli: '😠',
  bitkin: '🥱',
  moralsiz: '😞',
  uzgun: '😢',
  endiseli: '😟',
  neseli: '😊',
};

export type MoodId = keyof typeof MOOD_EMOJIS;
export const MOOD_IDS = Object.keys(MOOD_EMOJIS) as MoodId[];

export interface MoodSummary {
  /** The stored days of the month, oldest first. */
  daily: { day: number; moods: MoodId[]; count: number; primaryMood: MoodId | null }[];
  /** Most frequent first. */
  totals: { key: MoodId; count: number }[];
  topMood: MoodId | null;
}

/** The known ids of a list, or of a text with commas. */
export function normalizeMoods(value: unknown): MoodId[] {
  const items = Array.isArray(value) ? value : typeof value === 'string' ? value.split(',') : [];
  return items.map((item) => String(item).trim() as MoodId).filter((id) => MOOD_IDS.includes(id));
}

/** `month` is "2026-05". */
export function buildSummary(history: Record<string, unknown>, month: string): MoodSummary {
  const days = Object.keys(history).filter((dayKey) => dayKey.startsWith(month));
  const daily = days.sort().map((dayKey) => {
    const moods = normalizeMoods(history[dayKey]);
    return { day: Number(dayKey.slice(-2)), moods, count: moods.length, primaryMood: moods[0] ?? null };
  });
  const all = daily.flatMap(({ moods }) => moods);
  const totals = MOOD_IDS.map((key) => ({ key, count: all.filter((id) => id === key).length }))
    .filter(({ count }) => count > 0)
    .sort((a, b) => b.count - a.count);
  return { daily, totals, topMood: totals[0]?.key ?? null };
}

export const toggleMood = (selected: MoodId[], id: MoodId) =>
  selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id];

/** Another order is no change. */
export const hasChanged = (selected: MoodId[], saved: MoodId[]) =>
  selected.length !== saved.length || selected.some((id) => !saved.includes(id));
