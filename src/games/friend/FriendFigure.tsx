import type { FriendGameState } from '../../core/records/games/friendGame.ts';
import { clamp } from '../../shared/numbers.ts';

const SKIN = '#f2b98b';
const INK = '#3b2a24';

/** The avatar: its girth follows the weight, its smile the health, its eyes and arms the energy. */
export function FriendFigure({ state: { weight, health, energy } }: { state: FriendGameState }) {
  const girth = clamp(17 + (weight - 60) * 0.36, 15, 36);
  const smile = clamp((health - 42) / 5, -5, 10);
  const handY = energy >= 80 ? 46 : 92;
  const arm = (side: number) =>
    `M${50 + side * (girth - 8)} 68Q${50 + side * (girth + 10)} 70 ${50 + side * (girth + 11)} ${handY}`;
  return (
    <svg viewBox="0 0 100 140" fill="none" strokeLinecap="round" aria-hidden="true">
      <path d="M40 104v24M60 104v24" stroke="#35507a" strokeWidth="14" />
      <path d="M31 133h11M58 133h11" stroke="#fff" strokeWidth="9" />
      <path d={arm(-1) + arm(1)} stroke={SKIN} strokeWidth="9" />
      <ellipse cx="50" cy="83" rx={girth} ry="30" fill="#7d62e0" />
      <path d="M50 91c-14-9-6-19 0-12c6-7 14 3 0 12" fill="#fff" />
      <circle cx="50" cy="33" r="24" fill={SKIN} />
      <path d="M25 31C20 0 78-3 75 31Q70 20 60 16Q44 25 29 22Z" fill={INK} />
      <path d="M34 41h1M65 41h1" stroke="#f0918a" strokeWidth="7" />
      <path
        d={energy < 25 ? 'M38 34h6M56 34h6' : 'M41 32v3M59 32v3'}
        stroke={INK}
        strokeWidth={energy < 25 ? 2.5 : 4.5}
      />
      <path d={`M42 44q8 ${smile} 16 0`} stroke={INK} strokeWidth="2.5" />
    </svg>
  );
}
