/*
 * Lays out one labelled row of an event, with the label and the content in the two columns of the
 * surrounding `Fields` grid.
 */
import type { CSSProperties, ReactNode } from 'react';
import { styled } from 'styled-components';

/** A row of `Fields`. */
const Row = styled.div`
  display: grid;
  grid-template-columns: subgrid;
  font-size: ${({ theme }) => theme.fontSizeM};
  line-height: 24px;
`;

const Label = styled.div`
  max-width: 140px;
  color: ${({ theme }) => theme.colorTextSecondary};
`;

/**
 * `min-width: 0` lets the column shrink below its longest word. The clip margin leaves 4px around
 * the content for outlines such as a focus ring.
 */
const Content = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  column-gap: 8px;
  min-width: 0;
  overflow: clip;
  overflow-clip-margin: 4px;
  overflow-wrap: anywhere;
  user-select: text;
`;

/**
 * Drops whitespace and both the ASCII and the full-width colon, so a title "Time :" gives the
 * group the name "Time".
 */
export const formatEventFieldLabel = (title: string) => title.replace(/[\s:：]/g, '');

export function EventField({
  title,
  ariaLabel = formatEventFieldLabel(title),
  content,
  ...look
}: {
  title: string;
  ariaLabel?: string;
  content: ReactNode;
  style?: CSSProperties;
  className?: string;
}) {
  // `look` is spread first, so it can't replace the role or the name of the group.
  return (
    <Row {...look} role="group" aria-label={ariaLabel}>
      <Label>{title}</Label>
      <Content>{content}</Content>
    </Row>
  );
}
