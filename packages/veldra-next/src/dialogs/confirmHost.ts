import { createHost } from '../modal/ensureContainer.ts';

const hostId = 'vlx-mobile-confirm-root';

/** The containers of the mounted dialogs. All of them share one host element. */
const containers: HTMLElement[] = [];
let host: HTMLElement | undefined;

/** Puts the host into the container, unless it is in use elsewhere. */
export function acquireConfirmHost(container: HTMLElement): HTMLElement {
  host ??= document.querySelector<HTMLElement>(`div#${hostId}`) ?? createHost(hostId);
  if (containers.length === 0) container.append(host);
  containers.push(container);
  return host;
}

/** Removes the host with its last dialog. A dialog that remains keeps it, without closing. */
export function releaseConfirmHost(container: HTMLElement): void {
  containers.splice(containers.indexOf(container), 1);
  const [next] = containers;
  if (!next) host?.remove();
  else if (host && !containers.some((other) => other === host?.parentElement)) {
    next.moveBefore(host, null);
  }
}
