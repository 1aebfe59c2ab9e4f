import { phone, type VelmoraGameSound } from '../phone/index.ts';

/** Plays one of the app's short sounds; false when nothing can be played. Nobody has to wait for it. */
export async function playGameSound(name: Parameters<VelmoraGameSound['play']>[0]): Promise<boolean> {
  if (phone.os !== 'android' || !phone.VelmoraGameSound?.play) return false;
  try {
    return await phone.VelmoraGameSound.play(name);
  } catch (error) {
    console.warn('Game sound oynatilamadi:', error);
    return false;
  }
}
