import type { TokenKey } from 'corvane-design-tokens';
import styled, { useTheme } from 'styled-components';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Colours and type';

const Swatch = styled.div<{ $token: TokenKey }>`
  width: 132px;
  height: 48px;
  border: 1px solid ${({ theme }) => theme.colorLineLight};
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme, $token }) => {
    // Translucent colours of the header are shown on the header.
    const ground = /^header|^globalSearch/.test($token) ? theme.headerColorBackground : 'none';
    return `linear-gradient(${theme[$token]}, ${theme[$token]}), ${ground}`;
  }};
`;

const groups: [title: string, pattern: RegExp][] = [
  ['Primary colour', /^colorPrimary/],
  ['Surfaces', /^colorBackground|^colorOverlay/],
  ['Lines and borders', /^color(Line|Border)/],
  ['States', /^color(Error|Success|Warning|Normal|Orange|Progress)/],
  ['Single parts', /Background(Color|Hover|HoverColor)?$|^switchColor|^mailGroupAvatar/],
];

const sentence = 'The quarterly figures are ready for your review';

export function Section() {
  const theme = useTheme();
  if (!theme) return null;
  const keys = Object.keys(theme) as TokenKey[];
  return (
    <>
      <Specimens title="Text">
        {keys
          .filter((key) => /^colorText|^colorLink/.test(key))
          .map((key) => (
            <Specimen key={key} label={key}>
              <span style={{ color: theme[key] }}>{sentence}</span>
            </Specimen>
          ))}
      </Specimens>
      <Specimens title="Sizes">
        {keys
          .filter((key) => key.startsWith('fontSize'))
          .map((key) => (
            <Specimen key={key} label={`${key}, ${theme[key]}`}>
              <span style={{ fontSize: theme[key] }}>{sentence}</span>
            </Specimen>
          ))}
      </Specimens>
      {groups.map(([name, pattern]) => (
        <Specimens key={name} title={name}>
          {keys
            .filter((key) => pattern.test(key))
            .map((key) => (
              <Specimen key={key} label={key}>
                <Swatch $token={key} />
              </Specimen>
            ))}
        </Specimens>
      ))}
    </>
  );
}
