/*
 * Draws a picture as the background of a button, with a checkbox in its corner. Selection belongs
 * to the caller: clicks report the url, and isSelected comes back to set the check and the mask.
 * With an empty url the mask and checkbox are left out, but the picture can still be clicked.
 */
import { styled } from 'styled-components';
import { BORDER_RADIUS, CheckBox, COLORS } from 'veldra-next';

const Tile = styled.div`
  position: relative;
`;

const Picture = styled.button`
  display: block;
  position: relative;
  overflow: hidden;
  width: 100%;
  padding: 0;
  border: 1px solid ${COLORS.Line};
  border-radius: ${BORDER_RADIUS.LARGE};
  background: ${COLORS.Fill_Hover} center / cover no-repeat;
  cursor: pointer;

  &:focus-visible {
    outline: 2px solid ${COLORS.Primary};
  }
`;

/**
 * A span, because a button may not contain a div.
 */
const Mask = styled.span`
  position: absolute;
  inset: 0;
  background: ${COLORS.Mask};
`;

const Check = styled(CheckBox)`
  position: absolute;
  top: 8px;
  right: 8px;
`;

/** A picture to open or to select. Neither takes the focus from an editor. */
export function ImageWithCheckBox({
  url,
  isSelected = false,
  onSelect,
  onClickImage,
  minHeight,
}: {
  url: string;
  isSelected?: boolean;
  onSelect?: (url: string) => void;
  onClickImage?: (url: string) => void;
  minHeight?: number | string;
}) {
  // Cancelling mousedown on the tile stops the focus change for both controls, while their click
  // events still arrive.
  return (
    <Tile onMouseDown={(event) => event.preventDefault()}>
      <Picture
        type="button"
        aria-label="图片"
        style={{ minHeight, backgroundImage: url && `url(${JSON.stringify(url)})` }}
        onClick={() => onClickImage?.(url)}
      >
        {url && isSelected && <Mask />}
      </Picture>
      {url && <Check checked={isSelected} aria-label="选择图片" onClick={() => onSelect?.(url)} />}
    </Tile>
  );
}
