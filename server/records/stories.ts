import { z } from 'zod';
import { id, label, textUpTo, time } from '../http/shapes.ts';
import { family, saveCall } from './ownedRecords.ts';

const stars = z.int().min(1).max(5);

/** Success stories. Friends find them in their feed. */
export const stories = family({
  name: 'story',
  row: z.object({
    id: id.refine((value) => value !== 'story-1'), // the sample that every phone has
    title: label,
    story: textUpTo(10_000),
    rating: stars,
    createdAt: time,
  }),
  key: (story) => story.id,
  at: (story) => story.createdAt,
  again: 'keeps the first',
});

/** What members think of the app, for the administrators. */
export const exitRatings = family({
  name: 'exit_rating',
  row: z.object({ id, rating: stars, createdAt: time }),
  key: (rating) => rating.id,
  at: (rating) => rating.createdAt,
  again: 'keeps the first',
});

export const storyCalls = [
  saveCall('/endpoints/story.php?action=create', stories),
  saveCall('/endpoints/exit_rating.php?action=create', exitRatings),
];
