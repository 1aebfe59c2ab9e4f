interface WalkBadge {
  id: string;
  /** Of its name in the interface language. With "Hint" after it, of what it is earned for. */
  titleKey: string;
  title: string;
  subtitle: string;
  minKm: number;
  /** Points. */
  score: number;
}

/** Each badge is due at a share of the walk's goal, but not before its least distance in km. */
const BADGES = [
  {
    id: 'warmup',
    title: 'Isinma Rozeti',
    subtitle: 'Ritmini ac ve ilk bolumu tamamla',
    km: 0.25,
    share: 0.12,
    score: 10,
  },
  { id: 'start', title: 'Baslangic Rozeti', subtitle: 'Hedefinin ilk bolumunu ac', km: 0.45, share: 0.25, score: 15 },
  { id: 'cruise', title: 'Rota Rozeti', subtitle: 'Rotanin orta bolumlerine ulas', km: 0.9, share: 0.45, score: 20 },
  { id: 'pace', title: 'Tempo Rozeti', subtitle: 'Yuruyus ritmini koru', km: 1.4, share: 0.65, score: 25 },
  {
    id: 'push',
    title: 'Dayaniklilik Rozeti',
    subtitle: 'Hedefe son bolumde guclu kal',
    km: 1.9,
    share: 0.85,
    score: 30,
  },
  { id: 'finish', title: 'Hedef Rozeti', subtitle: 'Bugunku mesafeyi tamamla', km: 2.2, share: 1, score: 40 },
];

export const buildWalkBadges = (goalKm: number): WalkBadge[] =>
  BADGES.map(({ id, km, share, ...badge }) => ({
    id: `badge-${id}`,
    titleKey: `app.stored.badges.${id}`,
    ...badge,
    minKm: Math.round(Math.max(km, goalKm * share) * 100) / 100,
  }));
