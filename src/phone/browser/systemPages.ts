import type { SystemPages } from '../contract.ts';
import { dialogs } from './dialogs.ts';
import { text } from './text.ts';

const whereToAllow = () => [
  text('app.phone.settings.inBrowser', 'In the browser, tap the icon beside the address, then “Permissions”.'),
  text(
    'app.phone.settings.inApp',
    'In the installed app, hold its icon on the home screen, then tap “App info” and “Permissions”.',
  ),
];

/** No page can open the phone's settings, so these tell the way there. */
export const systemPages: SystemPages = {
  openAppSettings: () =>
    dialogs.alert(text('app.phone.settings.title', 'Where to allow it'), whereToAllow().join('\n\n')),
  openLocationSettings() {
    const quick = text(
      'app.phone.settings.location',
      'First check that location is on in your phone’s quick settings.',
    );
    return dialogs.alert(
      text('app.phone.settings.locationTitle', 'Turn on location'),
      [quick, ...whereToAllow()].join('\n\n'),
    );
  },
};
