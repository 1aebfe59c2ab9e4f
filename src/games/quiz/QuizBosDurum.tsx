/*
 * Shows a message with a picture inside a card, for places where there is no quiz data.
 */
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';

export function QuizBosDurum({ baslik, aciklama }: { baslik?: string; aciklama: string }) {
  return (
    <SectionCard title={baslik}>
      <EmptyState picture="🥗" text={aciklama} />
    </SectionCard>
  );
}
