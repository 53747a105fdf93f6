/*
 * Converts between the state of a drive tab and the navigation entry it belongs to. One direction
 * reads a type from the state's fields, the other builds the state that opens an entry's root. The
 * two must agree: a root state built for share-in has to read back as share-in, or the wrong entry
 * would be highlighted.
 */
import {
  NetDriveType,
  RootDirectoryIdInRequestParams,
  ShareInParentIdInRequestParams,
  ShareOutTagIdInRequestParams,
} from 'corvane-core-sdk';
import type { TFunction } from 'i18next';
import type { DriveTabState } from '../driveTabConfig.ts';

export type DriveNavType = 'personal' | 'share-in' | 'share-out' | 'group' | 'transfer-station';

/**
 * The order of the checks matters, as a state can match several of them. What matches none is
 * personal, including a numbered folder opened from a shared list.
 */
export function getNavigationTypeByTabState(state: DriveTabState): DriveNavType {
  if (state.driveType === NetDriveType.FileTransferStation) return 'transfer-station';
  if (state.activeGroupOwner) return 'group';
  if (state.folderId === ShareInParentIdInRequestParams) return 'share-in';
  return state.tagId === ShareOutTagIdInRequestParams ? 'share-out' : 'personal';
}

/**
 * TypeScript can infer a type predicate from these comparisons, which narrows enteredFrom at the
 * call below; a boolean return annotation would lose that.
 */
export const isSharedList = (type: string | undefined) =>
  type === 'share-in' || type === 'share-out';

/** Like the tab state's own type, but a folder inside a shared list stays part of that list. */
export function getShownNavigationType(state: DriveTabState): DriveNavType {
  const type = getNavigationTypeByTabState(state);
  return type === 'personal' && isSharedList(state.enteredFrom) ? state.enteredFrom : type;
}

/**
 * A group needs activeGroupOwner, as its state would otherwise read back as personal. None of the
 * states carries enteredFrom, so opening an entry leaves a shared list behind.
 */
export function getRootTabState(type: DriveNavType, activeGroupOwner?: string): DriveTabState {
  const driveType = NetDriveType.NetDisk;
  const folderId = RootDirectoryIdInRequestParams;
  const states: Record<DriveNavType, DriveTabState> = {
    personal: { driveType, folderId },
    'share-in': { driveType, folderId: ShareInParentIdInRequestParams },
    'share-out': { driveType, tagId: ShareOutTagIdInRequestParams },
    group: { driveType, activeGroupOwner, folderId },
    'transfer-station': { driveType: NetDriveType.FileTransferStation, folderId },
  };
  return states[type];
}

const nameKeys = {
  personal: 'drive.personal.files',
  'share-in': 'drive.share.in',
  'share-out': 'drive.share.out',
  'transfer-station': 'drive.transfer.station',
} as const;

export const getDriveNameByNavigationTypeNonGroup = (type: keyof typeof nameKeys, t: TFunction) =>
  t(nameKeys[type]);
