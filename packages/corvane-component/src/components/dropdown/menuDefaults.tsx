import type { MenuProps } from 'antd';
import { RightArrowOutlinedIcon } from '../../icons/index.ts';

/** For menus and their submenus. */
export const menuDefaults = {
  // The control library's own arrow is read out as "right", in every language.
  expandIcon: (
    <span aria-hidden className="ant-dropdown-menu-submenu-arrow">
      <RightArrowOutlinedIcon size={12} className="ant-dropdown-menu-submenu-arrow-icon" />
    </span>
  ),
  // An animation would move the entries, and let a quick click or hover meet the wrong one. Dropdowns say the
  // same with an empty `transitionName`.
  motion: { motionName: '' },
  // A long submenu moves up as far as a low window requires. The library would put its end beside its entry, and
  // its start above the window.
  builtinPlacements: {
    rightTop: { points: ['tl', 'tr'], overflow: { adjustX: true, shiftY: true } },
  },
} satisfies MenuProps;
