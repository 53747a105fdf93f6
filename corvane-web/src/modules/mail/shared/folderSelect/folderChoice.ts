/** The all-folders entry. Not a string, so that it can't be mistaken for a folder id. */
export const SelectAllFoldersOptionId = Symbol('all folders');

export type FolderChoice = string | typeof SelectAllFoldersOptionId;
