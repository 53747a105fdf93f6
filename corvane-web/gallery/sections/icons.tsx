/*
 * Lists the icons that the component kit exports, by filtering its namespace object instead of
 * naming them one by one, so a new export that fits the filter appears without a change here. The
 * entries are found once, when the module loads, and Section sorts them into groups by their
 * names. Below the groups, a few icons are shown in use: in a gradient wrapper, by file extension
 * and turning.
 */
import * as kit from 'corvane-component';
import type { ComponentType } from 'react';
import styled from 'styled-components';
import { Specimen, Specimens } from '../Specimen.tsx';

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

/**
 * Hidden overflow also lets this flex item shrink below the width of its text, which the ellipsis
 * depends on. The full name stays readable in the title of the cell.
 */
const Name = styled.span`
  overflow: hidden;
  color: ${({ theme }) => theme.colorTextTertiary};
  text-overflow: ellipsis;
`;

/**
 * Transforms have no effect on a plain inline box, so the span is made inline-flex for the
 * animation to be able to turn it.
 */
const Turning = styled.span`
  display: inline-flex;
  animation: ${kit.loadingCircle} 1s linear infinite;
`;

type IconComponent = ComponentType<{ size?: number }>;

/**
 * Both tests are needed: the pattern drops exports with other names, and the type check drops
 * values that are not functions, including components wrapped in memo or forwardRef, which are
 * objects. One digit may follow "Icon".
 */
const icons = Object.entries<unknown>(kit).filter(
  (entry): entry is [string, IconComponent] =>
    /^[A-Z].*Icon\d?$/.test(entry[0]) && typeof entry[1] === 'function',
);
/**
 * The tests look at the end of the name and put each icon in exactly one group. MoreIcon goes to
 * Kit, as would a name ending in "Icon2", because the other three groups need "Icon" as the very
 * end. A new group needs its suffix excluded from Kit too.
 */
const groups: [string, (name: string) => boolean][] = [
  ['Outlined', (name) => name.endsWith('OutlinedIcon')],
  ['Filled', (name) => name.endsWith('FilledIcon')],
  ['Kit', (name) => !/(Outlined|Filled|20)Icon$/.test(name)],
  ['Design kit', (name) => name.endsWith('20Icon')],
];

const assistantIcons = [kit.AIWritingLOutlinedIcon, kit.AIReplySuggestionLOutlinedIcon];

export function Section() {
  return (
    <>
      {groups.map(([name, belongs]) => (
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
      ))}
      <Specimens title="In use">
        <Specimen label="The assistant's icons">
          <div style={{ display: 'flex', gap: 16 }}>
            {assistantIcons.map((Icon, index) => (
              <kit.AiIconSvgGradientWrapper key={String(index)}>
                <Icon size={24} />
              </kit.AiIconSvgGradientWrapper>
            ))}
          </div>
        </Specimen>
        {['pdf', 'png', 'docx'].map((extension) => (
          <Specimen key={extension} label={`.${extension}`}>
            <kit.FileTypeIcon extension={extension} size={24} />
          </Specimen>
        ))}
        <Specimen label="Turning while it works">
          <Turning>
            <kit.SpinLoadingOutlinedIcon size={24} />
          </Turning>
        </Specimen>
      </Specimens>
    </>
  );
}
