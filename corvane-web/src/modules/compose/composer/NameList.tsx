import { textEllipsisCss } from 'corvane-component';
import { styled } from 'styled-components';

const List = styled.ul`
  max-height: 160px;
  margin: 8px 0 0;
  padding: 0;
  overflow-y: auto;
  list-style: none;
  font-weight: 600;
  user-select: text;

  li {
    ${textEllipsisCss}
  }
`;

/** The text of a dialog that is about certain addresses or files. */
export function NameList({ intro, names }: { intro: string; names: readonly string[] }) {
  return (
    <>
      <div>{intro}</div>
      <List>
        {[...new Set(names)].map((name) => (
          <li key={name} title={name}>
            {name}
          </li>
        ))}
      </List>
    </>
  );
}
