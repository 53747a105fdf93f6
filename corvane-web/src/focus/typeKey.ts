/** Returns the text after a key press, or undefined if the key writes none. */
export function typeKey(text: string, event: KeyboardEvent): string | undefined {
  const { key, ctrlKey, altKey, metaKey, isComposing } = event;
  const isCombination = (ctrlKey || altKey || metaKey) && !event.getModifierState('AltGraph');
  if (isCombination || isComposing) return undefined;
  if (key === 'Backspace') return [...text].slice(0, -1).join('');
  if (key === 'Enter') return `${text}\n`;
  if (key === 'Tab') return text ? `${text}\t` : undefined;
  return [...key].length === 1 ? text + key : undefined;
}
