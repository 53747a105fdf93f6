import { ContactMailgroupProfileIcon } from 'corvane-component';
import { emailKey } from 'corvane-spec';
import {
  type CSSProperties,
  type ReactNode,
  useEffect,
  useReducer,
  useState,
  useSyncExternalStore,
} from 'react';
import { styled } from 'styled-components';
import { getAvatarUri } from '#common/customProtocol/avatarUri.ts';
import { useCoreSDK } from '#web/hooks/host/coreSDK.tsx';
import { useRetryWhenOnline } from '#web/hooks/host/useRetryWhenOnline.ts';
import { getInitials } from './getInitials.ts';
import { hashCode } from './hashCode.ts';

/** Diameters in pixels. */
export const AvatarSize = { xs: 20, s: 24, m: 32, l: 36, xl: 64 } as const;

type Size = keyof typeof AvatarSize | number;
const toPixels = (size: Size) => (typeof size === 'number' ? size : AvatarSize[size]);

const hues = [20, 55, 95, 150, 190, 230, 265, 305, 345];

// One class for all sizes and colours, which come as inline values: lists show many avatars.
const Disc = styled.span`
  position: relative;
  display: inline-flex;
  flex: none;
  align-items: center;
  justify-content: center;
  overflow: hidden;
  border-radius: 50%;
  background: light-dark(oklch(0.92 0.045 var(--hue)), oklch(0.38 0.06 var(--hue)));
  color: light-dark(oklch(0.42 0.1 var(--hue)), oklch(0.9 0.06 var(--hue)));
  font-weight: 600;
  line-height: 1;
  vertical-align: middle;
  user-select: none;

  img {
    position: absolute;
    inset: 0;
    width: 100%;
    height: 100%;
    object-fit: cover;
  }
`;

const GroupDisc = styled(Disc)`
  background: ${({ theme }) => theme.mailGroupAvatarBackgrounColor};
  color: ${({ theme }) => theme.mailGroupAvatarColor};
`;

/** Most senders have no picture; scrolling back to their rows must not request it again. */
const missingPictures = new Set<string>();
const MaxKnownPictures = 5000;

const loadedPictures = new Set<string>();

/** A row that is there for less time only passes by in a fast scroll, and requests no picture. */
const pictureDelayMs = 100;
const waiting = new Map<() => void, number>();
let isTimerSet = false;

function showDuePictures() {
  const dueSince = performance.now() - pictureDelayMs;
  for (const [show, addedAt] of waiting) {
    if (addedAt > dueSince) continue;
    waiting.delete(show);
    show();
  }
  isTimerSet = waiting.size > 0;
  if (isTimerSet) setTimeout(showDuePictures, pictureDelayMs);
}

/** All avatars share one timer, so that a whole list shows its pictures in one render. */
function waitForTurn(show: () => void) {
  waiting.set(show, performance.now());
  if (!isTimerSet) setTimeout(showDuePictures, pictureDelayMs);
  isTimerSet = true;
  return () => void waiting.delete(show);
}

function Picture({ src }: { src: string }) {
  const [isDue, setIsDue] = useState(() => loadedPictures.has(src) || missingPictures.has(src));
  useEffect(() => (isDue ? undefined : waitForTurn(() => setIsDue(true))), [isDue]);
  return isDue && <DuePicture src={src} />;
}

function DuePicture({ src }: { src: string }) {
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  // An image element can't tell a missing picture from an unreachable service.
  useRetryWhenOnline(() => {
    missingPictures.clear();
    refresh();
  });
  if (missingPictures.has(src)) return null;
  const remember = (pictures: Set<string>) => {
    if (pictures.size >= MaxKnownPictures) pictures.clear();
    pictures.add(src);
  };
  const handleError = () => {
    remember(missingPictures);
    refresh();
  };
  return (
    <img
      key={src}
      src={src}
      alt=""
      decoding="async"
      draggable={false}
      onLoad={() => remember(loadedPictures)}
      onError={handleError}
    />
  );
}

function ServicePicture({ path }: { path: string }) {
  const url = URL.parse(path, `${useCoreSDK().accountEndpoint.apiOrigin}/`);
  return url && <Picture src={url.href} />;
}

export interface MailAvatarProps {
  size?: Size;
  displayName?: string;
  displayEmail?: string;
  className?: string;
}

function InitialsDisc({
  size = 'l',
  displayName,
  displayEmail,
  className,
  children,
}: MailAvatarProps & { children: ReactNode }) {
  const pixels = toPixels(size);
  const hash = hashCode((displayEmail || displayName || '').toLowerCase());
  const style: CSSProperties & { '--hue'?: number } = {
    '--hue': hues[Math.abs(hash % hues.length)],
    width: pixels,
    height: pixels,
    fontSize: Math.max(9, Math.round(pixels * 0.36)),
  };
  return (
    <Disc aria-hidden className={className} style={style}>
      {getInitials(displayName, displayEmail)}
      {children}
    </Disc>
  );
}

/** A person's initials on a colour of their own, covered by the picture at `avatarAddr` if any. */
export function MailAvatar({ avatarAddr, ...person }: MailAvatarProps & { avatarAddr?: string }) {
  return (
    <InitialsDisc {...person}>{avatarAddr && <ServicePicture path={avatarAddr} />}</InitialsDisc>
  );
}

const replacedPictures = new Map<string, string>();
const replacementListeners = new Set<() => void>();

function subscribeToReplacements(listener: () => void) {
  replacementListeners.add(listener);
  return () => void replacementListeners.delete(listener);
}

/** Makes all avatars of an address fetch the picture that has just been uploaded. */
export function refreshAvatars(address: string) {
  replacedPictures.set(emailKey(address), `${Date.now()}`);
  for (const listener of replacementListeners) listener();
}

/** Like `MailAvatar`, but looks the picture up by the email address. */
export function MailAvatarV2(person: MailAvatarProps) {
  const { accountId } = useCoreSDK();
  const { displayEmail: address = '', size = 'l' } = person;
  const version = useSyncExternalStore(subscribeToReplacements, () =>
    replacedPictures.get(emailKey(address)),
  );
  const src = address && getAvatarUri({ accountId, address, size: toPixels(size) * 2, version });
  return <InitialsDisc {...person}>{src && <Picture src={src} />}</InitialsDisc>;
}

export function MailGroupAvatar({ size = 'l' }: { size?: Size }) {
  const pixels = toPixels(size);
  return (
    <GroupDisc aria-hidden style={{ width: pixels, height: pixels }}>
      <ContactMailgroupProfileIcon size={Math.round(pixels * 0.6)} />
    </GroupDisc>
  );
}
