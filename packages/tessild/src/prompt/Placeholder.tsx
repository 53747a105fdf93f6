import { styled } from 'styled-components';
import { BORDER_RADIUS, COLORS } from 'veldra-next';

/** A "template" piece stands for a prompt template that a click takes over. */
export interface PlaceholderPiece {
  type: string;
  value: string;
}

export type PlaceholderContent = string | readonly PlaceholderPiece[];

const TemplateButton = styled.button`
  padding: 0 4px;
  border: 0;
  border-radius: ${BORDER_RADIUS.MEDIUM};
  color: ${COLORS.Primary};
  background: none;
  font: inherit;
  cursor: pointer;

  &:hover {
    background: ${COLORS.Primary_Fill};
  }

  &:focus-visible {
    outline: 2px solid ${COLORS.Primary};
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
    const key = `${index}:${piece.value}`;
    if (piece.type === 'text') return <span key={key}>{piece.value}</span>;
    if (piece.type !== 'template') return null;
    return (
      <TemplateButton key={key} type="button" onClick={() => onClick?.(piece)}>
        {piece.value}
      </TemplateButton>
    );
  });
}
