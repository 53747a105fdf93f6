/*
 * Lays out the gallery's specimens: a titled group holds a wrapping row of cells, and each cell is
 * a figure with its component above a caption.
 */
import type { ReactNode } from 'react';
import styled from 'styled-components';

const Group = styled.section`
  margin-bottom: 32px;
`;

const Cells = styled.div`
  display: flex;
  flex-wrap: wrap;
  gap: 12px;
`;

/**
 * Cells in one row stretch to equal height, and space-between then pushes the captions to the
 * bottom, where they line up. The maximum width keeps a wide component's cell within the row.
 */
const Cell = styled.figure`
  box-sizing: border-box;
  display: flex;
  flex-direction: column;
  justify-content: space-between;
  gap: 12px;
  max-width: 100%;
  margin: 0;
  padding: 16px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundContainer};

  figcaption {
    color: ${({ theme }) => theme.colorTextTertiary};
    font-size: ${({ theme }) => theme.fontSizeS};
  }
`;

/** A titled group of specimens. */
export function Specimens({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Group>
      <h2>{title}</h2>
      <Cells>{children}</Cells>
    </Group>
  );
}

/** One component in one state, with a line that names the state. */
export function Specimen({ label, children }: { label: string; children: ReactNode }) {
  return (
    <Cell>
      <div>{children}</div>
      <figcaption>{label}</figcaption>
    </Cell>
  );
}
