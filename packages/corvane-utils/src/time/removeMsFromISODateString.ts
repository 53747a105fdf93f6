/** Takes the milliseconds out of a date text such as 2024-05-01T08:00:00.123Z. */
export function removeMsFromISODateString(text: string): string {
  return text.replace(/\.\d{3}Z$/, 'Z');
}
