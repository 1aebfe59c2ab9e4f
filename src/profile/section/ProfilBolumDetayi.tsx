/*
 * Shows one profile section as a page, chosen by the route's `section` param. The same name picks
 * the picture, the body and the texts. A request that cannot be shown ends at the health overview.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import type { ScreenProps } from '../../core/navigation/routes.ts';
import { useLosingAim } from '../../ui/hooks/useLosingAim.ts';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { StoryCard } from '../details/PostCards.tsx';
import type { ProfileSection } from '../routes.ts';
import { BasketSection } from './BasketSection.tsx';
import { HealthSection } from './HealthSection.tsx';
import { InboxSection } from './InboxSection.tsx';
import css from './ProfilBolumDetayi.module.css';
import { RatingSection } from './RatingSection.tsx';

/**
 * These elements are created once, at load, but a body's component runs only when the page renders
 * it.
 */
const PROFILE_SECTIONS: Record<ProfileSection, { picture: string; body: ReactNode }> = {
  'health-overview': { picture: '🩺', body: <HealthSection /> },
  'calorie-basket': { picture: '🧺', body: <BasketSection /> },
  'story-create': { picture: '✍️', body: <StoryCard untitled /> },
  'social-inbox': { picture: '💌', body: <InboxSection /> },
  'app-rating': { picture: '⭐', body: <RatingSection /> },
};

/** One section of the profile on a page of its own. */
export default function ProfilBolumDetayi({ route }: ScreenProps<'ProfilBolumDetayi'>) {
  const { t } = useTranslation();
  const isSaving = useLosingAim();
  const asked = route.params?.section;
  // The param's type is no check at run time, hence the lookup; `Object.hasOwn` also turns down
  // inherited names such as 'toString', which `in` would accept. The basket needs `isSaving` as
  // well: without it, 'calorie-basket' shows 'health-overview'.
  const isShown = asked && Object.hasOwn(PROFILE_SECTIONS, asked) && (isSaving || asked !== 'calorie-basket');
  const section = isShown ? asked : 'health-overview';
  const { picture, body } = PROFILE_SECTIONS[section];
  const text = (name: string) => t(`profileDetail.sections.${section}.${name}`);
  const aside = (
    <span className={css.picture} aria-hidden="true">
      {picture}
    </span>
  );
  return (
    <ScreenBody eyebrow={text('eyebrow')} title={text('title')} subtitle={text('subtitle')} aside={aside}>
      {body}
    </ScreenBody>
  );
}
