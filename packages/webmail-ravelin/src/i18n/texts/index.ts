import type { LocaleTexts } from '../languageTags.ts';
import { en_US } from './en_US.ts';

export const texts: LocaleTexts = { en_US };
