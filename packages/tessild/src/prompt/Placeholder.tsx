/*
 * Turns placeholder content into nodes: a string is returned as it is, and a list gives spans for
 * text and buttons for templates. A button hands its own piece to the callback.
 */
import { styled } from 'styled-components';
import { COLORS } from 'veldra-next';
import { TextButton } from '../TextButton.ts';

/** A "template" piece stands for a prompt template that a click takes over. */
export interface PlaceholderPiece {
  type: string;
  value: string;
}

export type PlaceholderContent = string | readonly PlaceholderPiece[];

const TemplateButton = styled(TextButton)`
  padding: 0 4px;

  &:hover {
    background: ${COLORS.Primary_Fill};
  }

  &:focus-visible {
    outline-offset: -2px;
  }
`;

/** What an empty prompt shows. */
export function Placeholder({
  content,
  onClick,
}: {
  content: PlaceholderContent;
  onClick?: (piece: PlaceholderPiece) => void;
}) {
  if (typeof content === 'string') return content;
  return content.map((piece, index) => {
    // The index keeps the keys apart when two pieces have the same value, as in "0:or" and "2:or".
    const key = `${index}:${piece.value}`;
    if (piece.type === 'text') return <span key={key}>{piece.value}</span>;
    // Pieces of other types are left out.
    if (piece.type !== 'template') return null;
    return (
      <TemplateButton key={key} type="button" onClick={() => onClick?.(piece)}>
        {piece.value}
      </TemplateButton>
    );
  });
}
