import type { CorporateAccessState } from '../../core/session/session.ts';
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
  access: CorporateAccessState;
  corporateLoading: boolean;
}

/** The frame that every route is drawn in: the screen, and the bottom bar below it. */
export function GlobalScreen(props: GlobalScreenProps) {
  const { component, routeName, access, corporateLoading, navigation, route } = props;
  const { nextRoute, nextParams, homeRoute = 'AnaSayfaCanliEntegre' } = props;
  const hasBar = !INTRODUCTION.includes(routeName);
  const isLocked = isCorporateOnlyRoute(routeName) && !access.isAllowed;

  const content = isLocked ? (
    <LazyScreen source={corporateLockedScreen} onBackHome={() => navigation.navigate('AnaSayfaCanliEntegre')} />
  ) : (
    <LazyScreen source={component} navigation={navigation} route={route} />
  );
  return (
    <div className={css.frame}>
      <div className={hasBar ? `${css.area} ${css.aboveBar}` : css.area}>
        {corporateLoading ? <div className={css.waiting} /> : <ScreenErrorBoundary>{content}</ScreenErrorBoundary>}
      </div>
      {hasBar && (
        <div className={css.bar}>
          <AltNavigasyon nextRoute={nextRoute} nextParams={nextParams} homeRoute={homeRoute} />
        </div>
      )}
    </div>
  );
}
