import { navigationRef } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';

/** Opens an invitation whose mailed link has started the app, with the code filled in. */
export async function openInvitation(): Promise<void> {
  const link = await phone.links.takeLaunchLink('velmora://davet');
  const kod = link && new URL(link).searchParams.get('kod');
  if (kod) navigationRef.navigate('DavetKullan', { kod });
}
