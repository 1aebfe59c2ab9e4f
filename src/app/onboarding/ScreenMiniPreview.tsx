/*
 * Draws a feature's screen as a tiny mock-up out of a few shapes: lines, faces, cards, bars and
 * buttons. MOCK_UPS pairs lists of feature keys with draw functions, and ScreenMiniPreview picks
 * one by key, calls it with the feature's content and sets the result in a window frame with a
 * title and a tag. The shapes hold no state and handle no taps. A string of widths is spread into
 * letters, and each letter names a class of the style sheet, so a new letter needs a class there.
 */
import { mdiHeartPulse } from '@mdi/js';
import { clsx } from 'clsx';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Icon } from '../../ui/layout/Icon.tsx';
import type { FeaturePreviewContent } from './featurePreviews.ts';
import css from './ScreenMiniPreview.module.css';

// The few shapes that every mock-up is made of.

/** Bars in the place of words: "wm" is a wide one over a medium one, "s" a short one. */
const Lines = ({ of: widths }: { of: string }) => (
  <span className={css.lines}>
    {[...widths].map((width, i) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they never change
      <i key={i} className={css[width]} />
    ))}
  </span>
);

/**
 * Shared by Face and Entry; Entry takes `of` for its lines and hands everything else on to its
 * Face.
 */
interface FaceProps {
  /** The feature's own colour unless told otherwise. */
  color?: string;
  /**
   * Width in pixels, 44 if left out. The height is not set here.
   */
  size?: number;
  /**
   * Adds the round class to the usual one.
   */
  round?: boolean;
  /**
   * Usually an emoji or an icon; without it the face is a plain patch of colour.
   */
  children?: ReactNode;
}
/**
 * Without a color the inline background is undefined, React then writes none, and the style sheet
 * decides. The same holds for Card, Bar and Button.
 */
const Face = ({ color, size = 44, round, children }: FaceProps) => (
  <span className={clsx(css.face, round && css.round)} style={{ background: color, width: size }}>
    {children}
  </span>
);

const Row = ({ children }: { children: ReactNode }) => <div className={css.row}>{children}</div>;

/** A face with words beside it. */
const Entry = ({ of: widths, ...face }: FaceProps & { of: string }) => (
  <Row>
    <Face {...face} />
    <Lines of={widths} />
  </Row>
);

/**
 * The children come first and the card's own lines below them: of="w" around <Lines of="sm" />
 * gives short, medium, wide. With `of` left out it is an empty string, and no Lines element is
 * made.
 */
const Card = ({ of: widths = '', color, children }: { of?: string; color?: string; children?: ReactNode }) => (
  <div className={css.card} style={{ background: color }}>
    {children}
    {widths && <Lines of={widths} />}
  </div>
);

/** Small cards side by side. */
const Cards = ({ count }: { count: 2 | 3 }) => (
  <Row>
    <Card of="ms" />
    <Card of="ms" />
    {count === 3 && <Card of="ms" />}
  </Row>
);

/**
 * `filled` is a percentage that goes into the width as it is, without a check, so callers keep it
 * between 0 and 100. With 0 just the empty track shows.
 */
const Bar = ({ filled, color, high }: { filled: number; color?: string; high?: boolean }) => (
  <span className={clsx(css.track, high && css.high)}>
    <i style={{ width: `${filled}%`, background: color }} />
  </span>
);

/**
 * A span and not a real button, so the keyboard cannot reach it inside a picture that is hidden
 * from screen readers.
 */
const Button = ({ color }: { color?: string }) => <span className={css.button} style={{ background: color }} />;

/**
 * Stands in for a shape's usual colour where a drawing needs a second one, as in the lower bar of
 * the profile.
 */
const ORANGE = '#f0a04b';
/**
 * For the two lesser buttons of the calorie estimate, beside the one in the usual colour.
 */
const PALE = '#e4ebf4';
/**
 * Ten glasses, of which places 0 to 3 are full. It is built once, as the picture does not change;
 * `place` serves as the key.
 */
const GLASSES = Array.from({ length: 10 }, (_, place) => ({ place, isFull: place < 4 }));

/** The screens, by their features. */
const MOCK_UPS: [features: string[], draw: (content: FeaturePreviewContent) => ReactNode][] = [
  [
    ['AnaSayfaCanliEntegre'],
    ({ icon }) => (
      <>
        <Row>
          <Lines of="sm" />
          <Face round size={26} />
        </Row>
        <Entry of="wm">{icon}</Entry>
        <Cards count={2} />
        <Card>
          <Entry of="ms" size={26} color="#f7c9b6" />
          <Entry of="ms" size={26} color="#bfe3c8" />
          <Entry of="ms" size={26} color="#c5d6f7" />
        </Card>
      </>
    ),
  ],
  [
    ['Profil'],
    ({ panel }) => (
      <>
        <Entry of="ms" round size={52}>
          🙂
        </Entry>
        <Card>
          <Lines of="w" />
          <Bar filled={68} />
          <Bar filled={52} color={ORANGE} />
        </Card>
        <Card>
          <Lines of="m" />
          <Entry of="wm" size={30} color={panel} />
          <Entry of="wm" size={30} color={panel} />
        </Card>
      </>
    ),
  ],
  [
    ['UykuTakipEkrani'],
    () => (
      <div className={css.night}>
        <Lines of="ms" />
        <Card of="wms" />
        <Row>
          <Button color="#36b3a0" />
          <Button color={ORANGE} />
        </Row>
        <Card of="mws" />
      </div>
    ),
  ],
  [
    ['SuTakip'],
    () => (
      <>
        <Lines of="ms" />
        <div className={css.glasses}>
          {GLASSES.map(({ place, isFull }) => (
            <i key={place} className={isFull ? css.full : undefined} />
          ))}
        </div>
        <Card of="w" />
      </>
    ),
  ],
  [
    ['YurumeyeBasla'],
    () => (
      <>
        <Lines of="ms" />
        <Card>
          <Row>
            <span className={css.ring}>320</span>
            <Lines of="wms" />
          </Row>
        </Card>
        <Card>
          <Lines of="w" />
          <div className={css.path}>
            <Face round size={18} />
            <i />
            <Face round size={18} color={ORANGE} />
            <i />
            <Face round size={18} color="#2d6cdf" />
          </div>
        </Card>
      </>
    ),
  ],
  [
    ['KaloriTahmin'],
    () => (
      <>
        <Lines of="ms" />
        <Card of="w">
          <Lines of="sm" />
          <b className={css.badge}>540 kcal</b>
        </Card>
        <Card>
          <Lines of="mw" />
          <Bar filled={0} />
          <Button />
          <Row>
            <Button color={PALE} />
            <Button color={PALE} />
          </Row>
        </Card>
      </>
    ),
  ],
  [
    ['FotoYukle'],
    () => (
      <>
        <Lines of="ms" />
        <div className={css.frame}>
          <Face size={64}>📸</Face>
        </div>
        <Card of="wm" />
      </>
    ),
  ],
  [
    ['Challenges', 'ChallengeDetay', 'ChallengeOlustur'],
    ({ icon }) => (
      <>
        <Lines of="ms" />
        <Entry of="wm">{icon}</Entry>
        <Bar filled={72} />
        <Cards count={2} />
      </>
    ),
  ],
  [
    ['Oduller', 'Leaderboard'],
    () => (
      <>
        <Lines of="ms" />
        <Row>
          <Card color="#fbe9b7">🥇</Card>
          <Card color="#dce8f7">🥈</Card>
          <Card color="#fbdde0">🥉</Card>
        </Row>
        <Card of="wmw" />
      </>
    ),
  ],
  [
    ['KurumsalPanel'],
    () => (
      <>
        <Lines of="ms" />
        <Cards count={3} />
        <Card of="wwm" />
      </>
    ),
  ],
  [
    ['PpgMeasure'],
    () => (
      <>
        <Lines of="ms" />
        <Card>
          <div className={css.pulse}>
            <Entry of="wm" round size={64}>
              <Icon path={mdiHeartPulse} size={36} />
            </Entry>
          </div>
        </Card>
        <Button />
      </>
    ),
  ],
  [
    ['SuTakipAnimasyon', 'SuYarisi'],
    () => (
      <>
        <Lines of="ms" />
        <Bar high filled={58} />
        <Cards count={3} />
      </>
    ),
  ],
];

/**
 * The drawing for a feature that no entry of MOCK_UPS lists, such as 'GunlukKalori'. It needs
 * nothing but the icon, which each content has, so it fits any feature.
 */
const anyOther = ({ icon }: FeaturePreviewContent) => (
  <>
    <Entry of="wm">{icon}</Entry>
    <Cards count={2} />
    <Card of="wmw" />
  </>
);

/**
 * All three come from the preview page, which has already filled in what its route left out.
 */
interface ScreenMiniPreviewProps {
  /**
   * Shown in the window's top bar, already translated.
   */
  title: string;
  /**
   * Handed to the draw function, which takes from it the icon or the panel colour, if anything.
   */
  content: FeaturePreviewContent;
  /**
   * Compared letter for letter with the keys in MOCK_UPS.
   */
  featureKey: string;
}

/** What the feature's screen looks like, in a small picture that nobody can tap. */
export function ScreenMiniPreview({ title, content, featureKey }: ScreenMiniPreviewProps) {
  const { t } = useTranslation();
  // The first entry that lists the key wins, so a key belongs in one entry only. 'SuYarisi' finds
  // the last entry, shared with 'SuTakipAnimasyon', and [1] takes its draw function. If nothing is
  // found, `?.` gives undefined and anyOther steps in.
  const draw = MOCK_UPS.find(([features]) => features.includes(featureKey))?.[1] ?? anyOther;
  return (
    <div className={css.window} aria-hidden="true">
      <div className={css.top}>
        <span className={css.dots} />
        <span className={css.title}>{title}</span>
      </div>
      <div className={css.canvas}>
        <span className={css.tag}>{t('app.preview.tag')}</span>
        {draw(content)}
      </div>
    </div>
  );
}
