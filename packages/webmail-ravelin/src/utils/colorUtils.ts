/** `#RRGGBB` for a colour such as `rgb(255, 0, 10)`. Returns anything else unchanged. */
export function fixColor(color: string): string {
  const parts = color.split(',');
  if (!color.includes('rgb') || parts.length > 3) return color;
  const digits = parts.map((part) => {
    const value = Number(part.replace(/\D/g, ''));
    return value.toString(16).padStart(2, '0');
  });
  return `#${digits.join('')}`.toUpperCase();
}

/** In lower case, and with the `#` that a hexadecimal colour may lack. */
export function formatColor(color: string | null | undefined): string {
  if (!color) return '';
  const lowerCase = color.toLowerCase();
  return /rgb|transparent|#/.test(lowerCase) ? lowerCase : `#${lowerCase}`;
}
