import { startTransition, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { onDayChange } from '../../core/day/dayChange.ts';
import { UNKNOWN } from '../../core/i18n/format.ts';
import { readMoodMonth, refreshMoodMonth } from '../../core/records/habits/moodMonth.ts';
import { hasChanged, type MoodId, toggleMood } from '../../core/records/habits/moodRules.ts';
import { MOOD_DAYS, ruhHaliKaydet } from '../../core/records/habits/moods.ts';
import { phone } from '../../phone/index.ts';
import { useBusy } from '../hooks/useBusy.ts';
import { useDraft } from '../hooks/useDraft.ts';
import { useScreenData } from '../hooks/useScreenData.ts';

export function useMoodJournal() {
  const { t } = useTranslation();
  const status = useScreenData({
    read: ({ id }) => readMoodMonth(id),
    refresh: ({ id }) => refreshMoodMonth(id),
    watch: [MOOD_DAYS],
  });
  const [picked, setPicked] = useDraft<MoodId[]>();
  // Picked in addition to the former day's moods, they are none of the new day's.
  useEffect(() => {
    const days = onDayChange(() => setPicked(undefined));
    return () => days.remove();
  }, [setPicked]);
  const { isBusy, run } = useBusy();
  const { data, user, reread } = status;
  const saved = data?.saved ?? [];
  const selected = picked ?? saved;

  const save = async () => {
    if (!user) return;
    const isSaved = await ruhHaliKaydet(user.id, selected);
    await reread();
    startTransition(() => setPicked(undefined));
    const mood = selected.map((id) => t(`mood.options.${id}`)).join(', ') || UNKNOWN;
    if (isSaved) void phone.dialogs.alert(t('mood.savedTitle'), t('mood.savedBody', { mood }));
    else void phone.dialogs.alert(t('mood.errorTitle'), t('mood.errorBody'));
  };

  return {
    status,
    summary: data?.summary,
    selected,
    isChanged: hasChanged(selected, saved),
    isSaving: isBusy,
    toggle: (id: MoodId) => setPicked((before) => toggleMood(before ?? saved, id)),
    save: () => run(save),
  };
}
