import { withoutFillChar } from '../dom/domHelper.ts';

const maxLength = 50;

/** A name can have several words, but not what ends a phrase. */
const DETECT_REG = /^\s|\s\s|[\r\n,;:!?()<>"，；：！？。（）]/;
/** An input method puts blanks between the syllables. */
const DETECT_REG_ON_COMPOSITION = /[\r\n]/;

/** Reads what is searched for from the text after a typed "@". Undefined if it mentions nobody. */
export function readKeyword(markedText: string, isComposing: boolean): string | undefined {
  const text = withoutFillChar(markedText);
  const keyword = text.replaceAll('@', '');
  const stop = isComposing ? DETECT_REG_ON_COMPOSITION : DETECT_REG;
  const isMention = text.startsWith('@') && keyword.length <= maxLength && !stop.test(keyword);
  return isMention ? keyword : undefined;
}
