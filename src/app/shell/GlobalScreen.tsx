import { useIsFocused } from '@react-navigation/core';
import { clsx } from 'clsx';
import { memo, type ReactNode } from 'react';
import { lazyScreen } from '../../core/navigation/lazyScreen.ts';
import type { AnyScreenProps, RouteEntry } from '../../core/navigation/routeEntry.ts';
import { navigationRef } from '../../core/navigation/routes.ts';
import { useCorporateAccess } from '../../core/session/CorporateAccessProvider.tsx';
import { useSessionClosed } from '../../core/session/useSessionClosed.ts';
import { appRoutes } from '../routes.ts';
import { AltNavigasyon } from './AltNavigasyon.tsx';
import css from './GlobalScreen.module.css';
import { LazyScreen } from './LazyScreen.tsx';
import { ScreenErrorBoundary } from './ScreenErrorBoundary.tsx';

const corporateLockedScreen = lazyScreen(() => import('./CorporateLockedScreen.tsx'));

/** Routes that introduce the app; they have no bottom bar. */
const INTRODUCTION = ['IlkEkran', 'TanitimEkrani'];
/** These show nobody's records, so they open on a phone that a new password has closed. */
const WAYS_IN = [
  ...INTRODUCTION,
  'Login',
  'Giris',
  'KayitOl',
  'EmailOnay',
  'SifremiUnuttum',
  'KurumsalKayit',
  'KurumsalKayitEkrani',
  'DavetKullan',
  'DilSecici',
];
export const isCorporateOnlyRoute = (routeName: string) => ['KurumsalPanel', 'KurumsalDashboard'].includes(routeName);

interface GlobalScreenProps extends AnyScreenProps, RouteEntry {
  routeName: string;
}

/** The frame that every route is rendered in: the screen, and the bottom bar below it. A step elsewhere in the stack leaves it alone. */
export const GlobalScreen = memo(function GlobalScreen(props: GlobalScreenProps) {
  const { component, routeName, route, next, homeRoute } = props;
  const hasBar = !INTRODUCTION.includes(routeName);
  const isClosed = useSessionClosed() && !WAYS_IN.includes(routeName);
  const screen = <LazyScreen source={component} route={route} />;
  return (
    <div className={css.frame}>
      <div className={clsx(css.area, hasBar && css.aboveBar)}>
        <ScreenErrorBoundary>
          {isClosed ? (
            <>
              {routeName === 'DusmeAlgilama' && screen /* the alarm alone */}
              <ClosedScreen />
            </>
          ) : isCorporateOnlyRoute(routeName) ? (
            <CorporateGate onBackHome={() => navigationRef.navigate('AnaSayfaCanliEntegre')}>{screen}</CorporateGate>
          ) : (
            screen
          )}
        </ScreenErrorBoundary>
      </div>
      {hasBar && (
        <div className={css.bar}>
          <AltNavigasyon next={next?.(route.params)} homeRoute={homeRoute} />
        </div>
      )}
    </div>
  );
});

/** The login screen in place of another. Of the covered ones none does, or each would answer the same sign-in link. */
const ClosedScreen = () => useIsFocused() && <LazyScreen source={appRoutes.Login.component} route={{}} />;

/** Opens the employer screens to members of a company and to the demo user. */
function CorporateGate({ onBackHome, children }: { onBackHome: () => void; children: ReactNode }) {
  const { access, corporateLoading } = useCorporateAccess();
  if (corporateLoading) return null;
  return access.isAllowed ? children : <LazyScreen source={corporateLockedScreen} onBackHome={onBackHome} />;
}
