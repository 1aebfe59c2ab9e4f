/*
 * Checks which status and content type are accepted for a path, one table row per case.
 */
import { expect, test } from 'vitest';
import { isAnswerFor } from './fileTypes.ts';

// The `.gz` rows reach the last pattern, which takes anything but HTML; the 206 row has the right
// type but the wrong status.
test.each([
  { file: '/assets/jobs-1.js', type: 'text/javascript; charset=utf-8', isRight: true },
  { file: '/assets/jobs-1.js', type: 'text/html', isRight: false },
  { file: '/assets/reader.wasm', type: 'application/wasm', isRight: true },
  { file: '/home.html', type: 'text/html; charset=utf-8', isRight: true },
  { file: '/recognition/tur.traineddata.gz', type: 'application/gzip', isRight: true },
  { file: '/recognition/tur.traineddata.gz', type: 'text/html', isRight: false },
  { file: '/icon-192.png', type: 'image/png', status: 206, isRight: false },
])('$type for $file: $isRight', ({ file, type, status = 200, isRight }) => {
  const answer = new Response(null, { status, headers: { 'Content-Type': type } });
  expect(isAnswerFor(`https://velmora.example${file}`, answer)).toBe(isRight);
});
