import { lazy } from 'react';

/** What shows and converts answers. It loads while the user writes the prompt. */
export const loadAnswerView = () => import('../answer/answerView.ts');

export const LazyAnswerText = lazy(async () => ({ default: (await loadAnswerView()).AnswerText }));
