import type { Answers } from './Answer.ts';
import { accountAnswers } from './accountAnswers.ts';
import { composeAnswers } from './composeAnswers.ts';
import { listAnswers } from './listAnswers.ts';
import { mailActionAnswers } from './mailActionAnswers.ts';
import { navigationAnswers } from './navigationAnswers.ts';
import { peopleAnswers } from './peopleAnswers.ts';
import { readingAnswers } from './readingAnswers.ts';
import { taskAnswers } from './taskAnswers.ts';

/** Every request key that the service answers; a new area gets a file of its own and a line here. */
export const answers: Answers = {
  ...readingAnswers,
  ...listAnswers,
  ...mailActionAnswers,
  ...composeAnswers,
  ...navigationAnswers,
  ...accountAnswers,
  ...peopleAnswers,
  ...taskAnswers,
};
