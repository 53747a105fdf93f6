export const MAX_CONCURRENT_ATTACHMENT_UPLOADS = 5;

/** What Windows, macOS and office programs keep beside the user's files. */
export const isSystemMetadataFile = ({ name }: File) =>
  /^(?:\.DS_Store|Thumbs\.db|desktop\.ini|\.directory|\._.*|~\$.*)$/i.test(name);

/** Each repeated name once, in the order of their second occurrences. */
export function getDuplicateFileNames(files: readonly File[]): string[] {
  const seen = new Set<string>();
  const repeated = new Set<string>();
  for (const { name } of files) (seen.has(name) ? repeated : seen).add(name);
  return [...repeated];
}

/** The results are in the order of `items`, whichever finishes first. */
export async function mapWithConcurrency<Item, Mapped>(
  items: readonly Item[],
  limit: number,
  map: (item: Item) => Promise<Mapped>,
): Promise<Mapped[]> {
  const results: Mapped[] = [];
  const remaining = items.entries();
  async function work() {
    for (const [index, item] of remaining) results[index] = await map(item);
  }
  await Promise.all(Array.from({ length: Math.min(limit, items.length) }, work));
  return results;
}
