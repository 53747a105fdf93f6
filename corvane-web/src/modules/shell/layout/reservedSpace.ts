/** The height of the strip below the tabs that the bars of minimised windows take while there are any. */
export const barsHeightVariable = '--minimised-bars-height';

/** The width of the right sidebar while it is open. */
export const sidebarWidthVariable = '--right-sidebar-width';
