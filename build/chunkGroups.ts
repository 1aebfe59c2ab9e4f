/** The app's own `src`: not that of a package, and not one above the folder in which it is built. */
const inSource = (path: string) =>
  new RegExp(`(?<!node_modules.*)/src/(?!.*/src/)(${path})`.replaceAll('/', '[\\\\/]'));

/** Code that runs without a screen, and what has to ring or call for help without a network: fetched first of all. */
const START_UP_CODE = inSource(
  [
    'phone/browser/(alarms|files|linkSheet|location|motion|permissions|push|recorder|sounds|speech)\\.ts',
    'safety/safety\\.ts',
    'safety/fallScreen/DusmeAlgilama\\.tsx',
    'meddocs/reminders/medicineService\\.ts',
    'device/(userChange|push/\\w+|voice/startVoice|reminders/refreshDailyWellnessReminders)\\.ts',
    'activity/(walkJobs|walk/recovery)\\.ts',
    'sleep/recording/nightRecording\\.ts',
    'core/sync/syncQueue\\.ts',
  ].join('|'),
);

/** The modules that make the home screen. */
export const HOME_ENTRIES = /home[\\/](AnaSayfaCanliEntegre\.tsx|homeOpening\.ts)$/;

const ROOM = inSource('(?!locales|.*worker)(\\w+)/');

/** A slow network takes longer for many small files than for few. The first group that fits takes a module. */
export const chunkGroups = [
  // Apart from the app's own code: a new version of that leaves it in the browser's cache.
  { name: 'react', test: /node_modules[\\/](react|react-dom|scheduler)[\\/]/ },
  // Not index.html: the file would be named after the folder in which that lies.
  { name: 'first', tags: ['$initial' as const], test: /(?<!\.html)$/ },
  // In one file, their order is the same whichever screen is opened first.
  { name: 'styles', test: /[\\/]src[\\/]ui[\\/].*\.css$/ },
  { name: 'home', test: HOME_ENTRIES },
  { name: 'jobs', test: START_UP_CODE },
  { name: 'shared', test: inSource('(core|ui|device|shared)/(?!.*worker)') },
  { name: (id: string) => ROOM.exec(id)?.[2] ?? null },
];
