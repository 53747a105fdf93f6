import { observable } from 'corvane-utils';
import { observeMatchMedia } from 'corvane-utils/dom';

/** Whether the system uses its dark theme. */
export const darkScheme =
  observeMatchMedia(window, '(prefers-color-scheme: dark)')?.observable ?? observable(false);
