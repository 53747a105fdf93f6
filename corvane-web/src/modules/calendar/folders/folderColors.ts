import { type CalendarFolder, DefaultCalendarFolderColor } from 'corvane-core-sdk';
import { TagColorOptions } from 'corvane-core-sdk/constants';

const isHex = (color: string) => color.startsWith('#');

/** Calendars take only hexadecimal colours, and the palette's grey is a translucent one. */
export const toFolderColor = (paletteColor: string) =>
  isHex(paletteColor) ? paletteColor : '#979a9b';

export function pickUnusedColor(folders: readonly CalendarFolder[]): string {
  const used = new Set(folders.map(({ color }) => color.toLowerCase()));
  const unused = TagColorOptions.find((color) => isHex(color) && !used.has(color));
  return unused ?? DefaultCalendarFolderColor;
}
