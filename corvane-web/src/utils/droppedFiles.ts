const isFile = (entry: FileSystemEntry): entry is FileSystemFileEntry => entry.isFile;
const isDirectory = (entry: FileSystemEntry): entry is FileSystemDirectoryEntry =>
  entry.isDirectory;

const readFileEntry = (entry: FileSystemFileEntry) =>
  new Promise<File>((resolve, reject) => entry.file(resolve, reject));

/** One read may return only a part of a directory. */
async function readDirectoryEntries(directory: FileSystemDirectoryEntry) {
  const reader = directory.createReader();
  const entries: FileSystemEntry[] = [];
  while (true) {
    const batch = await new Promise<FileSystemEntry[]>((resolve, reject) =>
      reader.readEntries(resolve, reject),
    );
    if (batch.length === 0) return entries;
    entries.push(...batch);
  }
}

export async function resolveEntryFiles(entry: FileSystemEntry): Promise<File[]> {
  if (isFile(entry)) return [await readFileEntry(entry)];
  const children = isDirectory(entry) ? await readDirectoryEntries(entry) : [];
  return (await Promise.all(children.map(resolveEntryFiles))).flat();
}

/** All files of a drop, with its folders expanded. Call it while the drop event is dispatched. */
export async function resolveDroppedFiles({ items, files }: DataTransfer): Promise<File[]> {
  const dropped = [...items]
    .filter(({ kind }) => kind === 'file')
    .map((item) => ({ entry: item.webkitGetAsEntry?.(), file: item.getAsFile() }));
  if (!dropped.some(({ entry }) => entry?.isDirectory)) return [...files];
  const found = dropped.map(({ entry, file }) => (entry ? resolveEntryFiles(entry) : (file ?? [])));
  return (await Promise.all(found)).flat();
}
