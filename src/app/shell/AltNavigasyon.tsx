/*
 * Draws the bottom bar with back, home and, where there is somewhere to go, next. The targets come
 * from the navigation history and from the screen's own props. Unsaved input, recognised by this
 * route's key among the prevented routes, changes how home navigates and removes the next button.
 */
import { usePreventRemoveContext, useRoute } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { type Destination, navigateTo, type RouteName, useAppNavigation } from '../../core/navigation/routes.ts';
import { raisedButtonSoft } from '../../ui/forms/raisedButton.ts';
import css from './AltNavigasyon.module.css';
import { useNavigationHistory } from './NavigationHistoryProvider.tsx';

/**
 * `next` is where the next button leads when the history offers no way forward.
 */
interface AltNavigasyonProps {
  next?: Destination;
  homeRoute?: RouteName;
}

/** The three buttons of the bottom bar. */
export function AltNavigasyon({ next, homeRoute = 'AnaSayfaCanliEntegre' }: AltNavigasyonProps) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const { canGoForward, goForward } = useNavigationHistory();
  // Home then pops the screen: one that is only covered does not ask (`useUnsavedQuestion`).
  const hasUnsaved = useRoute().key in usePreventRemoveContext().preventedRoutes;

  // A screen opened without history has nothing to return to, so back leads to `IlkEkran` instead.
  const goBack = () => (navigation.canGoBack() ? navigation.goBack() : navigation.navigate('IlkEkran'));
  // A step the user has gone back from takes precedence over `next`. The button is shown only if
  // one of the two exists, so a press has somewhere to go.
  const goOn = () => {
    if (canGoForward) goForward();
    else if (next) navigateTo(navigation, next);
  };

  return (
    <nav className={css.buttons} aria-label={t('app.frame.label')}>
      <BarButton label={t('common.back')} color="#5b7fae" onPress={goBack} width={24} height={16}>
        <path d="M8.5 1.5 2 8l6.5 6.5M2.5 8H22" />
      </BarButton>
      <BarButton
        label={t('app.frame.home')}
        color="#4da5d9"
        onPress={() => navigation[hasUnsaved ? 'popTo' : 'navigate'](homeRoute)}
        width={20}
        height={18}
      >
        <path d="M1.5 8.5 10 1.5l8.5 7M4 7v9.5h12V7M8 16.5v-5h4v5" />
      </BarButton>
      {(canGoForward || next) && !hasUnsaved && (
        <BarButton label={t('app.frame.next')} color="#2d6cdf" onPress={goOn} width={24} height={16}>
          <path d="M15.5 1.5 22 8l-6.5 6.5M21.5 8H2" />
        </BarButton>
      )}
    </nav>
  );
}

interface BarButtonProps {
  label: string;
  color: string;
  onPress: () => void;
  width: number;
  height: number;
  children: React.ReactNode;
}

/**
 * The drawing is hidden from screen readers, which makes `label` the button's only name. `width`
 * and `height` also set the `viewBox`, so the paths passed as children are drawn in that
 * coordinate space without scaling. The colour follows the spread style in order to win over any
 * background colour in it.
 */
function BarButton({ label, color, onPress, width, height, children }: BarButtonProps) {
  return (
    <button
      type="button"
      className={css.button}
      style={{ ...raisedButtonSoft, backgroundColor: color }}
      aria-label={label}
      onClick={onPress}
    >
      <svg width={width} height={height} viewBox={`0 0 ${width} ${height}`} aria-hidden="true">
        {children}
      </svg>
    </button>
  );
}
