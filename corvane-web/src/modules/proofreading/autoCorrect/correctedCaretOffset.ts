/** Returns where the caret belongs after a replacement in its text node. */
export function getCorrectedCaretOffset(
  caretOffset: number,
  { startOffset, endOffset }: { startOffset: number; endOffset: number },
  replacementText: string,
): number {
  if (endOffset <= caretOffset) {
    return caretOffset + replacementText.length - (endOffset - startOffset);
  }
  return startOffset <= caretOffset ? startOffset + replacementText.length : caretOffset;
}
