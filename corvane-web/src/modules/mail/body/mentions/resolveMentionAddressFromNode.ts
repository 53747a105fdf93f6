const mentionClassPrefix = '__tervix_at_block_';

export function resolveMentionAddressFromNode(node: Element): string | undefined {
  if (node.tagName !== 'SPAN' && node.tagName !== 'INPUT') return undefined;
  if (![...node.classList].some((name) => name.startsWith(mentionClassPrefix))) return undefined;
  const text = node.getAttribute('value') ?? node.textContent;
  return (text.length > 1 && node.getAttribute('title')) || undefined;
}
