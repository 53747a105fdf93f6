import { colord, extend } from 'colord';
import names from 'colord/plugins/names';

extend([names]);

/** Whether the color is white, however transparent. */
export const isWhite = (color: string): boolean =>
  Boolean(color) && colord(color).alpha(1).toHex() === '#ffffff';

export const isTransparent = (color: string): boolean =>
  Boolean(color) && colord(color).alpha() === 0;
