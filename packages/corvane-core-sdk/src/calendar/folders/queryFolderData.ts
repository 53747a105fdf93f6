import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  CalendarFolderPermission,
  CommonMethodFuncName,
  QueryMimeItemsStorageTypes,
} from 'corvane-interface';
import type { RpcCalendarFolder } from 'corvane-request-routes';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { CalendarFolder } from '../records.ts';

export const DefaultCalendarFolderColor = '#0089ff';

export function convertRpcFolderDataToFolder(folder: RpcCalendarFolder): CalendarFolder {
  const { id, name, selected, pallCalendar, shareInfo } = folder;
  return {
    id,
    name,
    selected,
    pallCalendar,
    color: folder.color || DefaultCalendarFolderColor,
    isShared: Boolean(folder.storageDesc),
    ownerEmail: folder.storageDesc?.owner,
    permisson: folder.storagePerm,
    defaultSharePermission: shareInfo?.defaultPerm || CalendarFolderPermission.CalendarFreeBusy,
    shareACLList: shareInfo?.aclList ?? [],
  };
}

export async function queryFolderData(
  { requestClient }: Pick<SdkDeps, 'requestClient'>,
  { userEmail }: { userEmail: string },
): Promise<EitherResult<CalendarFolder[]>> {
  const response = await requestClient.request('CalendarQueryCalendarFolders', {
    storageType: QueryMimeItemsStorageTypes.Calendar,
    storageOwner: userEmail,
    funcName: CommonMethodFuncName.CalendarListFolder,
  });
  if (response.isErr()) return response;
  const { data } = response.value;
  if (data) return ok(data.map(convertRpcFolderDataToFolder));
  const code = GlobalErrCode.CALENDAR_FETCH_FOLDER_DATA_ERR;
  return err({ code, reason: 'response folder data is undefiend.' });
}
