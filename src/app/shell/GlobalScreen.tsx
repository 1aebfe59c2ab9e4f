import { memo, type ReactNode } from 'react';
import { useCorporateAccess } from '../../core/session/CorporateAccessProvider.tsx';
import { AltNavigasyon } from './AltNavigasyon.tsx';
import css from './GlobalScreen.module.css';
import { LazyScreen, lazyScreen } from './lazyScreen.tsx';
import type { RouteEntry, ScreenProps } from './routeTable.ts';
import { ScreenErrorBoundary } from './ScreenErrorBoundary.tsx';

const corporateLockedScreen = lazyScreen(() => import('./CorporateLockedScreen.tsx'));

/** Routes that introduce the app; they have no bottom bar. */
const INTRODUCTION = ['IlkEkran', 'TanitimEkrani'];
export const isCorporateOnlyRoute = (routeName: string) => ['KurumsalPanel', 'KurumsalDashboard'].includes(routeName);

interface GlobalScreenProps extends ScreenProps, RouteEntry {
  routeName: string;
}

/** The frame that every route is drawn in: the screen, and the bottom bar below it. A step elsewhere in the stack leaves it alone. */
export const GlobalScreen = memo(function GlobalScreen(props: GlobalScreenProps) {
  const { component, routeName, navigation, route } = props;
  const { nextRoute, nextParams, homeRoute = 'AnaSayfaCanliEntegre' } = props;
  const hasBar = !INTRODUCTION.includes(routeName);
  const screen = <LazyScreen source={component} navigation={navigation} route={route} />;
  return (
    <div className={css.frame}>
      <div className={hasBar ? `${css.area} ${css.aboveBar}` : css.area}>
        <ScreenErrorBoundary>
          {isCorporateOnlyRoute(routeName) ? (
            <CorporateGate onBackHome={() => navigation.navigate('AnaSayfaCanliEntegre')}>{screen}</CorporateGate>
          ) : (
            screen
          )}
        </ScreenErrorBoundary>
      </div>
      {hasBar && (
        <div className={css.bar}>
          <AltNavigasyon nextRoute={nextRoute} nextParams={nextParams} homeRoute={homeRoute} />
        </div>
      )}
    </div>
  );
});

/** Opens the employer screens to members of a company and to the demo user. */
function CorporateGate({ onBackHome, children }: { onBackHome: () => void; children: ReactNode }) {
  const { access, corporateLoading } = useCorporateAccess();
  if (corporateLoading) return null;
  return access.isAllowed ? children : <LazyScreen source={corporateLockedScreen} onBackHome={onBackHome} />;
}
