import { Fragment, useState } from 'react';
import { styled } from 'styled-components';
import { PanelButton, PanelGrid } from './panelStyles.ts';

const paletteRows = [
  '#000000 #262626 #595959 #8C8C8C #BFBFBF #D9D9D9 #F0F0F0 #FFFFFF',
  '#FFE3E1 #FFE9D1 #FFF7C2 #DFF5DD #D6F4F2 #DCE9FF #E9E0FF #FFE0F0',
  '#FFA8A1 #FFC48A #FFEB66 #A3E0A0 #8ADFDB #9DC0FF #C3ADFF #FFA6D3',
  '#E5352B #F27B0C #F2C200 #2EA043 #12A5A0 #1F6FEB #7C4DDB #DB3A8E',
  '#9E1A13 #A34E00 #8F7200 #19692C #096B68 #12469E #4E2A99 #941C5C',
].map((row) => row.split(' '));

const Swatch = styled(PanelButton)`
  width: 20px;
  min-height: 20px;
  padding: 0;
  box-shadow: inset 0 0 0 1px ${({ theme }) => theme.colorOverlayPress};

  &[aria-pressed='true'],
  &:hover,
  &:focus-visible {
    outline: 2px solid ${({ theme }) => theme.colorPrimary};
    outline-offset: 1px;
  }
`;

export function MenuColorPicker(props: { value?: string; onChange: (color: string) => void }) {
  const [picked, setPicked] = useState<string>();
  return (
    <PanelGrid data-columns={8}>
      {paletteRows.map((colors) => (
        <Fragment key={colors[0]}>
          {colors.map((color) => (
            <Swatch
              key={color}
              title={color}
              aria-label={color}
              aria-pressed={color === (picked ?? props.value)}
              style={{ background: color }}
              onClick={(event) => {
                event.stopPropagation();
                setPicked(color);
                props.onChange(color);
              }}
            />
          ))}
        </Fragment>
      ))}
    </PanelGrid>
  );
}
