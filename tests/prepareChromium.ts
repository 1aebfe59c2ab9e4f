import { execFileSync } from 'node:child_process';
import { findChromium } from './findChromium.ts';

/** Installs the browser that the tests need where there is none. The emoji font is for the pictures in the app. */
if (!findChromium()) {
  const asRoot = process.getuid?.() === 0 ? [] : ['sudo'];
  const run = (...command: string[]) => {
    const [program, ...words] = [...asRoot, ...command];
    execFileSync(program as string, words, { stdio: 'inherit' });
  };
  try {
    run('apt-get', 'update', '-qq');
    run(
      'apt-get',
      'install',
      '-y',
      '-qq',
      '--no-install-recommends',
      'chromium',
      'fonts-dejavu-core',
      'fonts-noto-color-emoji',
    );
  } catch {
    console.error('The tests need Chromium or Chrome. Install it, or name it: CHROMIUM=/path/to/chrome npm test');
    process.exit(1);
  }
}
