const characters = '0123456789ABCDEFGHIJKLMNOPQRSTUVWXTZabcdefghiklmnopqrstuvwxyz';

/** Random characters, followed by the suffix. */
export function getUUID(length = 20, suffix = ''): string {
  let id = '';
  while (id.length < length) id += characters[Math.floor(Math.random() * 60)];
  return id + suffix;
}
