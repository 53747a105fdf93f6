/** Returns the page's host element for layers with this id, and creates it the first time. */
export function ensureContainer(id: string): HTMLElement {
  const existing = document.querySelector<HTMLElement>(`div#${CSS.escape(id)}`);
  if (existing) return existing;
  const container = createHost(id);
  document.body.append(container);
  return container;
}

export function createHost(id: string): HTMLElement {
  const host = document.createElement('div');
  host.id = id;
  Object.assign(host.style, { position: 'absolute', width: '100%', top: '0px', left: '0px' });
  return host;
}
