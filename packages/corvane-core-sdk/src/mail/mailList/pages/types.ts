/** Pages and their items are never changed in place, so identity tells what changed. */
export type Pages<Item> = readonly (readonly Item[])[];

/** Returns the very same pages when it finds nothing to change. */
export type PagesEdit<Item> = (pages: Pages<Item>) => Pages<Item>;

export interface ProcessedPages<Item> {
  pages: Pages<Item>;
  hasChanges: boolean;
}
