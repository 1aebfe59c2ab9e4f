import { beforeEach, expect, test, vi } from 'vitest';
import { speech } from './speech.ts';

class Utterance {
  lang = '';
  rate = 1;
  voice: { name: string } | null = null;
  onstart = () => {};
  onend = () => {};
  onerror = (_event: { error: string }) => {};
}
const voice = (name: string, lang: string, localService = true) => ({ name, lang, localService, voiceURI: name });
const spoken: Utterance[] = [];

beforeEach(() => {
  spoken.length = 0;
  vi.stubGlobal('SpeechSynthesisUtterance', Utterance);
  vi.stubGlobal('speechSynthesis', {
    getVoices: () => [voice('Cloud', 'tr-TR', false), voice('Ayla', 'tr_TR'), voice('Anna', 'de-DE')],
    speak: (utterance: Utterance) => spoken.push(utterance),
  });
});

test('speaks the chosen language with a voice that needs no network, never with that of another language', async () => {
  await speech.setDefaultLanguage('tr-TR');
  await speech.setDefaultVoice('Anna');
  await speech.setDefaultRate(0.45);
  await speech.speak('Merhaba', { volume: 1 });
  expect(spoken[0]).toMatchObject({ voice: { name: 'Ayla' }, lang: 'tr-TR', rate: 0.9 });
  await speech.setDefaultVoice('Cloud');
  await speech.speak('Merhaba', { volume: 1 });
  expect(spoken[1]?.voice?.name).toBe('Cloud');
  await expect(speech.setDefaultLanguage('fr-FR')).rejects.toThrow();
  await expect(speech.setDefaultLanguage('t')).rejects.toThrow();
  await speech.setDefaultLanguage('tr');
});

test('each utterance ends under its own id: stopped is not failed, failed is not spoken', async () => {
  const heard: string[] = [];
  for (const event of ['finish', 'cancel', 'error'] as const) speech.on(event, (id) => heard.push(`${event} ${id}`));
  const [a, b, c] = [
    await speech.speak('a', { volume: 1 }),
    await speech.speak('b', { volume: 1 }),
    await speech.speak('c', { volume: 1 }),
  ];
  spoken[0]?.onerror({ error: 'interrupted' });
  spoken[1]?.onerror({ error: 'not-allowed' });
  spoken[2]?.onend();
  expect(heard).toEqual([`cancel ${a}`, `error ${b}`, `finish ${c}`]);
});
