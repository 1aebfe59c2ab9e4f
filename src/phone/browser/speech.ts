import type { Speech } from '../contract.ts';
import { notifyAll } from './listen.ts';

type SpeechEvent = Parameters<Speech['on']>[0];
const VOICES_WAIT_MS = 2000;

const listeners: Record<SpeechEvent, Set<(utteranceId: number) => void>> = {
  start: new Set(),
  finish: new Set(),
  cancel: new Set(),
  error: new Set(),
};
const spoken = new Set<SpeechSynthesisUtterance>(); // the browser drops the events of an utterance that nobody holds
let lastId = 0;
let language = '';
let rate = 0.5;
let voiceId: string | undefined;

const tagOf = (voice: SpeechSynthesisVoice) => voice.lang.replace('_', '-');
/** "tr" fits every Turkish voice, "tr-TR" only that of Turkey. */
const speaks = (voice: SpeechSynthesisVoice, tag: string) =>
  `${tagOf(voice)}-`.toLowerCase().startsWith(`${tag}-`.toLowerCase());
/** Those on the phone itself come first: the others fall silent without a network. */
const allVoices = () => speechSynthesis.getVoices().sort((a, b) => Number(b.localService) - Number(a.localService));

export const speech: Speech = {
  ready: () =>
    new Promise((resolve) => {
      if (speechSynthesis.getVoices().length > 0) return resolve();
      speechSynthesis.addEventListener('voiceschanged', () => resolve(), { once: true });
      setTimeout(resolve, VOICES_WAIT_MS);
    }),
  async setDucking() {}, // a page cannot lower other sound
  async setDefaultLanguage(tag) {
    const voices = allVoices();
    if (voices.length > 0 && !voices.some((voice) => speaks(voice, tag))) throw new Error(`No voice speaks ${tag}.`);
    language = tag;
  },
  async setDefaultRate(wanted) {
    rate = wanted;
  },
  async setDefaultVoice(id) {
    voiceId = id;
  },
  voices: async () => allVoices().map((voice) => ({ id: voice.voiceURI, name: voice.name, language: tagOf(voice) })),
  async speak(text, { volume }) {
    const id = ++lastId;
    const utterance = new SpeechSynthesisUtterance(text);
    const fitting = allVoices().filter((voice) => speaks(voice, language));
    utterance.voice = fitting.find((voice) => voice.voiceURI === voiceId) ?? fitting[0] ?? null;
    utterance.lang = language;
    utterance.rate = rate * 2; // 1 is the browser's normal rate
    utterance.volume = volume;
    const tell = (event: SpeechEvent) => {
      if (event !== 'start') spoken.delete(utterance);
      notifyAll(listeners[event], id);
    };
    utterance.onstart = () => tell('start');
    utterance.onend = () => tell('finish');
    utterance.onerror = ({ error }) => tell(error === 'interrupted' || error === 'canceled' ? 'cancel' : 'error');
    spoken.add(utterance);
    speechSynthesis.speak(utterance);
    return id;
  },
  async stop() {
    speechSynthesis.cancel();
  },
  on(event, listener) {
    listeners[event].add(listener);
    return { remove: () => void listeners[event].delete(listener) };
  },
};
