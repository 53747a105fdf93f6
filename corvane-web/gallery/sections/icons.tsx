import * as kit from 'corvane-component';
import type { ComponentType } from 'react';
import styled from 'styled-components';

export const title = 'Icons';

const Grid = styled.div`
  display: grid;
  grid-template-columns: repeat(auto-fill, minmax(176px, 1fr));
  gap: 2px 8px;
  margin-bottom: 32px;
  padding: 16px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundContainer};
`;

const Cell = styled.div`
  display: flex;
  align-items: center;
  gap: 10px;
  height: 32px;
  color: ${({ theme }) => theme.colorTextSecondary};
  font-size: 11px;
`;

const Name = styled.span`
  overflow: hidden;
  color: ${({ theme }) => theme.colorTextTertiary};
  text-overflow: ellipsis;
`;

type IconComponent = ComponentType<{ size?: number }>;

const icons = Object.entries<unknown>(kit).filter(
  (entry): entry is [string, IconComponent] =>
    /^[A-Z].*Icon\d?$/.test(entry[0]) && typeof entry[1] === 'function',
);
const groups: [string, (name: string) => boolean][] = [
  ['Outlined', (name) => name.endsWith('OutlinedIcon')],
  ['Filled', (name) => name.endsWith('FilledIcon')],
  ['Kit', (name) => !/(Outlined|Filled|20)Icon$/.test(name)],
  ['Design kit', (name) => name.endsWith('20Icon')],
];

export function Section() {
  return groups.map(([name, belongs]) => (
    <section key={name}>
      <h2>{name}</h2>
      <Grid>
        {icons
          .filter(([iconName]) => belongs(iconName))
          .map(([iconName, Icon]) => (
            <Cell key={iconName} title={iconName}>
              <Icon size={16} />
              <Icon size={24} />
              <Name>{iconName.replace(/Icon(\d?)$/, '$1')}</Name>
            </Cell>
          ))}
      </Grid>
    </section>
  ));
}
