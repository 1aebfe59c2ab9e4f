import type { SystemPages } from '../contract.ts';
import { dialogs } from './dialogs.ts';
import { text } from './text.ts';

const WHERE =
  'In the browser, tap the sign beside the address, then “Permissions”.\n\n' +
  'In the installed app, hold its icon on the home screen, then tap “App info” and “Permissions”.';

/** No page can open the phone's settings, so these tell the way there. */
export const systemPages: SystemPages = {
  openAppSettings: () =>
    dialogs.alert(text('app.phone.settings.title', 'Where to allow it'), text('app.phone.settings.where', WHERE)),
  openLocationSettings: () =>
    dialogs.alert(
      text('app.phone.settings.locationTitle', 'Turn on location'),
      `${text('app.phone.settings.location', 'First check that location is on in your phone’s quick settings.')}\n\n${text('app.phone.settings.where', WHERE)}`,
    ),
};
