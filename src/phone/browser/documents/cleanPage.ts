import { whitenEdges } from './pageEdges.ts';
import type { GreyPicture } from './pagePixels.ts';
import { eraseRuledLines, findRuledLines } from './ruledLines.ts';
import { unwrapCells } from './ruledTables.ts';

/** Leaves only text on a level page, in lines that read straight across. */
export function cleanPage(picture: GreyPicture): GreyPicture {
  const lines = findRuledLines(picture);
  eraseRuledLines(picture, lines);
  whitenEdges(picture);
  return unwrapCells(picture, lines);
}
