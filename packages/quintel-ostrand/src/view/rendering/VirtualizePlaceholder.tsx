import { Selector } from '../dom/Selector.ts';

interface VirtualizePlaceholderProps {
  height?: number;
  marginTop?: number;
  marginBottom?: number;
}

/** Takes the room of blocks that are not in the page. */
export function VirtualizePlaceholder({
  height = 0,
  marginTop = 0,
  marginBottom = 0,
}: VirtualizePlaceholderProps) {
  return (
    <div
      {...{ [Selector.virtualizePlaceholder]: 'true' }}
      style={{ height, marginTop, marginBottom }}
    />
  );
}
