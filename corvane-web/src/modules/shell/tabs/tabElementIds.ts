/** The DOM ids that connect a tab in the bar with its panel. */
export function getTabElementIds(tabKey: string) {
  const id = encodeURIComponent(tabKey);
  return { tabId: `tab-${id}`, panelId: `tabpanel-${id}` };
}
