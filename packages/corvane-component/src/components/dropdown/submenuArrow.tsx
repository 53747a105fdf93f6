import { RightArrowOutlinedIcon } from '../../icons/index.ts';

/** The control library's own arrow is read out as "right", in every language. */
export const submenuArrow = (
  <span aria-hidden className="ant-dropdown-menu-submenu-arrow">
    <RightArrowOutlinedIcon size={12} className="ant-dropdown-menu-submenu-arrow-icon" />
  </span>
);
