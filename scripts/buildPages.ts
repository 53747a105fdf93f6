import { build } from 'vite';

/** Builds the pages of an edition; without a name, of the standard one. */
export async function buildPages(edition?: string): Promise<void> {
  if (edition) process.env.CORVANE_EDITION = edition;
  await build({ logLevel: 'warn' });
}
