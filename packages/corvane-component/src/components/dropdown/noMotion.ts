/**
 * For menus and their submenus. An animation would move the entries, and let a quick click or hover meet
 * the wrong one. Dropdowns say the same with an empty `transitionName`.
 */
export const noMotion = { motionName: '' };
