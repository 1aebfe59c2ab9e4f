/*
 * Measures the frames of the jump rope game while false sensors make the phone jump. The sensors
 * are set up before the app is opened, and the game is reached by the same path of taps that a
 * player takes. Shaking and frame counting then run at the same time, and the result is accepted
 * only if the app saw a jump.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { fromTapTo, HOME_FIGURES, type Measure } from '../measuring.ts';
import { hasGameCentreCard, slowFrameMs } from './games.ts';
import { giveSensors } from './safety.ts';

export const measures: Measure[] = [
  {
    what: 'jump rope: 95 % of the frames take at most',
    atMost: 33,
    unit: 'ms',
    runs: 1,
    async measure({ url, browser }) {
      const phone = await browser.newPhone();
      const page = await phone.openPage();
      const sense = (type: string, y: number) =>
        page.ask('Emulation.setSensorOverrideReadings', { type, reading: { xyz: { x: 0, y, z: 0 } } });
      // Readings can be set only for a sensor whose override is enabled, so this comes before the
      // first use of sense.
      await giveSensors(page);
      await sense('gyroscope', 1);
      await page.goTo(url);
      await page.until(() => document.body?.textContent.includes('Start Demo'));
      await page.run(fromTapTo, 'Start Demo', HOME_FIGURES);
      await page.until(hasGameCentreCard);
      await page.run(fromTapTo, 'Game Center', '[data-screen="OyunMerkezi"] li');
      await page.run(fromTapTo, '⬆️', '[data-screen="ZiptaPuanTopla"] h1');
      await page.run(fromTapTo, 'Start jumping', 'main');
      await page.until(() => document.body.textContent.includes('Sensor is listening'));
      const jumping = async () => {
        // Changes between 3 and 16 every 300 ms; 32 halves take at least 9.6 s, about as long as
        // the frames are counted.
        for (let half = 0; half < 32; half += 1)
          await Promise.all([sense('accelerometer', half % 2 ? 16 : 3), pause(300)]);
      };
      // The empty list means that no button is tapped meanwhile.
      const [ms] = await Promise.all([page.run(slowFrameMs, []), jumping()]);
      // Without a detected jump the frames would be those of an idle screen, so the measure does
      // not end with a number then.
      await page.until(() => document.body.textContent.includes('Jump detected'));
      await phone.close();
      return ms;
    },
  },
];
