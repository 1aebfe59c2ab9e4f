import { phone, type VelmoraGameSound } from '../phone/index.ts';
import { isAlarmOn } from './alarmOnly.ts';

type SoundName = Parameters<VelmoraGameSound['play']>[0];

async function play(name: SoundName): Promise<boolean> {
  if (phone.os !== 'android' || !phone.VelmoraGameSound?.play) return false;
  try {
    return await phone.VelmoraGameSound.play(name);
  } catch (error) {
    console.warn('Game sound oynatilamadi:', error);
    return false;
  }
}

/** Plays one of the app's short sounds; false when nothing can be played. Nobody has to wait for it. */
export const playGameSound = async (name: SoundName): Promise<boolean> => !isAlarmOn() && play(name);

export const playAlarmSound = () => play('fail');
