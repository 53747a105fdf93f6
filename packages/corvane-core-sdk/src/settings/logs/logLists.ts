/*
 * Reads the first-generation logs of logins and of received, sent and deleted mail. Each function
 * requests its whole list without paging, checks it with readRows and then maps the rows to a flat
 * shape under a list name of its own. Request errors pass through unchanged, while a response
 * without a list becomes an error with a code specific to that log.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { SettingsDeps } from '../SettingsModel.ts';

/**
 * An empty list is a valid result and stays ok([]); only an absent dataList turns into an error.
 * Callers can therefore tell a log without entries from a malformed response.
 */
function readRows<Row>(
  response: EitherResult<{ dataList?: Row[] }>,
  code: string,
): EitherResult<Row[]> {
  if (response.isErr()) return response;
  const { dataList } = response.value;
  return dataList ? ok(dataList) : err({ code, reason: 'rpcDataList undefined in the response' });
}

export async function getHistoryLoginAsync({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('AccountGetHistoryLoginList', {});
  // The city and display time come from the nested clientExtraInfo, which must be present in each
  // row: destructuring it would throw otherwise.
  return readRows(response, GlobalErrCode.LOG_GET_HISTORY_LOGIN_LIST_FAILED).applyOnOk((rows) => ({
    historyLoginDataList: rows.map(
      ({ action, clientExtraInfo: { city, displayTime }, ip, status }) => ({
        action,
        city,
        displayTime,
        ip,
        status,
      }),
    ),
  }));
}

export async function getMailInListAsync({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('AccountGetMailInList', {});
  // The sender may be missing, in which case both of its fields are undefined.
  return readRows(response, GlobalErrCode.LOG_GET_MAIL_IN_LIST_FAILED).applyOnOk((rows) => ({
    mailInDataList: rows.map(({ clientExtraInfo, folder, from, status, subject }) => ({
      displayTime: clientExtraInfo.displayTime,
      fromDisplayName: from?.displayName,
      fromEmail: from?.displayEmail,
      folder,
      status,
      subject,
    })),
  }));
}

export async function getMailOutListAsync({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('AccountGetMailOutList', {});
  // Two delivery values are kept apart: deliveryRes comes from clientExtraInfo, deliveryStatus
  // from the row itself. A row without recipients gives an empty address list.
  return readRows(response, GlobalErrCode.LOG_GET_MAIL_OUT_LIST_FAILED).applyOnOk((rows) => ({
    mailOutDataList: rows.map(({ clientExtraInfo, deliveryStatus, to = [], status, subject }) => ({
      displayTime: clientExtraInfo.displayTime,
      deliveryRes: clientExtraInfo.deliveryStatus,
      receiverDisplayEmails: to.map(({ displayEmail }) => displayEmail),
      deliveryStatus,
      status,
      subject,
    })),
  }));
}

export async function getMailDeleteListAsync({ requestClient }: SettingsDeps) {
  const response = await requestClient.request('AccountGetMailDeleteList', {});
  return readRows(response, GlobalErrCode.LOG_GET_MAIL_DELETE_LIST_FAILED).applyOnOk((rows) => ({
    mailDeleteDataList: rows.map(({ clientExtraInfo, from, status, subject }) => ({
      displayTime: clientExtraInfo.displayTime,
      senderDisplayName: from?.displayName,
      senderEmail: from?.displayEmail,
      status,
      subject,
    })),
  }));
}
