/** Keeps the beginning and the end of a text that is longer than `maxLength` (20 by default). */
export function truncateMiddle(text?: string | null, maxLength?: number): string {
  const limit = maxLength || 20;
  if (!text || text.length <= limit) return text ?? '';
  const half = Math.floor(limit / 2);
  return `${text.slice(0, half)}...${half ? text.slice(-half) : ''}`;
}

export function hasChineseChar(text: string): boolean {
  return /[\u4e00-\u9fa5]/.test(text);
}

/** Whether the text is an at sign with a domain. */
export function isValidAtDomain(text?: string | null): boolean {
  const trimmed = text?.trim() ?? '';
  return trimmed.startsWith('@') && isValidDomain(trimmed.slice(1));
}

/** Two labels or more, of printable ASCII characters without those in `INVALID_DOMAIN_CHARS`. */
export function isValidDomain(text: string): boolean {
  const labels = text.split('.');
  return labels.length > 1 && labels.every(isValidLabel);
}

export const INVALID_DOMAIN_CHARS = '()<>@,;:\\"[]';

function isValidLabel(label: string): boolean {
  return (
    /^[\x21-\x7e]+$/.test(label) && ![...label].some((char) => INVALID_DOMAIN_CHARS.includes(char))
  );
}
