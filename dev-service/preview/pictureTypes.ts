import { extname } from 'node:path';

const pictureTypes: Record<string, string | undefined> = {
  '.gif': 'image/gif',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.png': 'image/png',
  '.webp': 'image/webp',
};

/** The content type of a file that is previewed as a picture. */
export const getPictureType = (name: string) => pictureTypes[extname(name).toLowerCase()];
