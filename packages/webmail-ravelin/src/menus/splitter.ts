import type { ListItem } from '../templates/menuItems.ts';
import { generator } from '../utils/generator.ts';

/** A line between the items of a menu. Each one has a value of its own. */
export function splitter(primaryKey?: string): ListItem {
  const value = `splitter_${generator.id()}`;
  return { type: 'splitter', value, ...(primaryKey && { [primaryKey]: value }) };
}
