import { animate, isRunning } from './animate.ts';
import * as presets from './presets.ts';

/** Animates elements with keyframes, and has ready-made definitions for `animate`. */
export const animation = { animate, isRunning, ...presets };
