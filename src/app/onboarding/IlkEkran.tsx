import { useLayoutEffect, useState } from 'react';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { IntroPage } from './IntroPage.tsx';
import { forwardSignedInUser, takeSignedOutAtStart } from './introSession.ts';

/**
 * The way in. A signed-in user goes straight home, so nothing is rendered before that is known: it takes a moment, and
 * the page's own start picture stays until then.
 */
export default function IlkEkran() {
  const navigation = useAppNavigation();
  const [isChecked, setIsChecked] = useState(takeSignedOutAtStart);
  const openHome = () => navigation.replace('AnaSayfaCanliEntegre');

  // biome-ignore lint/correctness/useExhaustiveDependencies: asked once each time the screen is mounted
  useLayoutEffect(() => {
    if (!isChecked) void forwardSignedInUser(openHome).finally(() => setIsChecked(true));
  }, []);

  return isChecked && <IntroPage openHome={openHome} />;
}
