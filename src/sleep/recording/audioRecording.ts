import { i18n } from '../../core/i18n/i18n.ts';
import { phone, type Subscription } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { decodeChunk } from './soundLevel.ts';

// The phone's side of a night. None of these calls rejects.

export interface AudioRecordingResult {
  ok: boolean;
  /** Null where no file is written, as in a browser. */
  filePath: string | null;
}

export async function requestMicrophonePermission(): Promise<boolean> {
  const answer = phone.permissions.request('RECORD_AUDIO', {
    title: i18n.t('sleepTracking.permissionTitle'),
    message: i18n.t('sleepTracking.permissionBody'),
    buttonPositive: i18n.t('sleepTracking.permissionAllow'),
    buttonNegative: i18n.t('common.cancel'),
  });
  return (await logErrors('[Sleep] permission request failed:', answer)) === 'granted';
}

export const startSleepTrackingForegroundService = async () =>
  Boolean(await logErrors('Uyku foreground service baslatilamadi:', phone.VelmoraSleepTrackingForeground?.start?.()));

export const stopSleepTrackingForegroundService = async () =>
  Boolean(await logErrors('Uyku foreground service durdurulamadi:', phone.VelmoraSleepTrackingForeground?.stop?.()));

let chunks: Subscription | undefined;

/** Resolves once sound arrives. */
export async function startAudioRecording(onSamples: (samples: Int16Array) => void): Promise<AudioRecordingResult> {
  chunks?.remove();
  try {
    if (!phone.recorder) throw new Error('This phone has no recorder.');
    const wavFile = `sleep_${Date.now()}.wav`;
    phone.recorder.configure({ sampleRate: 16000, channels: 1, bitsPerSample: 16, audioSource: 6, wavFile });
    chunks = phone.recorder.onChunk((base64) => onSamples(decodeChunk(base64)));
    await phone.recorder.start();
    return { ok: true, filePath: null };
  } catch (error) {
    console.warn('Audio recording start failed', error);
    chunks?.remove();
    return { ok: false, filePath: null };
  }
}

export async function stopAudioRecording(): Promise<AudioRecordingResult> {
  chunks?.remove();
  try {
    return { ok: true, filePath: (await phone.recorder?.stop()) || null };
  } catch (error) {
    console.warn('Audio recording stop failed', error);
    return { ok: false, filePath: null };
  }
}
