import {
  mdiArmFlexOutline,
  mdiArrowUpBoldCircleOutline,
  mdiBike,
  mdiCupWater,
  mdiFlagCheckered,
  mdiFoodAppleOutline,
  mdiHumanMaleHeight,
  mdiMeditation,
  mdiRunFast,
  mdiShoePrint,
  mdiSleep,
  mdiSwim,
  mdiWalk,
} from '@mdi/js';
import type { TFunction } from 'i18next';

/** `key` is what a challenge stores. */
export const CHALLENGE_ACTIVITY_TYPES = [
  { key: 'Yuruyus', label: 'walk', icon: mdiWalk },
  { key: 'Kosu', label: 'run', icon: mdiRunFast },
  { key: 'Bisiklet', label: 'bike', icon: mdiBike },
  { key: 'Yuzme', label: 'swim', icon: mdiSwim },
  { key: 'Ziplama', label: 'jump', icon: mdiArrowUpBoldCircleOutline },
  { key: 'Sinav', label: 'pushup', icon: mdiArmFlexOutline },
  { key: 'Mekik', label: 'situp', icon: mdiHumanMaleHeight },
  { key: 'Jimnastik', label: 'gymnastics', icon: mdiMeditation },
  { key: 'Gida', label: 'food', icon: mdiFoodAppleOutline },
  { key: 'Sivi', label: 'liquid', icon: mdiCupWater },
  { key: 'Su', label: 'water', icon: mdiCupWater },
  { key: 'Uyku', label: 'sleep', icon: mdiSleep },
  { key: 'Adim', label: 'steps', icon: mdiShoePrint },
];

/** An unknown type shows as it is stored. */
export function describeActivity(type: string, t: TFunction): { name: string; icon: string } {
  const known = CHALLENGE_ACTIVITY_TYPES.find(({ key }) => key === type);
  return known
    ? { name: t(`profileScreen.challengeActivity.${known.label}`), icon: known.icon }
    : { name: type, icon: mdiFlagCheckered };
}
