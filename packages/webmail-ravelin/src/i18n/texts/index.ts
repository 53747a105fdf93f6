import type { LocaleTexts } from '../languageTags.ts';
import en_US from './en_US.json' with { type: 'json' };

export const texts: LocaleTexts = { en_US };
