import { whitenEdges } from './pageEdges.ts';
import type { GreyPicture } from './pagePixels.ts';
import { eraseRuledLines, findRuledLines } from './ruledLines.ts';
import { unwrapCells } from './ruledTables.ts';

/** Leaves only text on a level page, in lines that read straight across. */
export function cleanPage(picture: GreyPicture): GreyPicture {
  const lines = findRuledLines(picture);
  eraseRuledLines(picture, lines);
  const hidden = findRuledLines(picture); // close beside a thick one
  eraseRuledLines(picture, hidden);
  whitenEdges(picture);
  return unwrapCells(picture, {
    level: [...lines.level, ...hidden.level],
    upright: [...lines.upright, ...hidden.upright],
  });
}
