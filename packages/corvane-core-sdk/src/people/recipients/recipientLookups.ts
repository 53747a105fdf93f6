import { deserializeResult, type EitherResult, ok } from 'corvane-err-utils';
import { toNumericBoolean } from 'corvane-interface';
import type { CompletionProfile, MailPerson } from 'corvane-request-routes';
import { foldText } from 'corvane-spec';
import type { SdkDeps } from '../../base/sdkDeps.ts';

type Deps = Pick<SdkDeps, 'requestClient'>;

/** Completes what the user has typed of a recipient. */
export async function getContactsByKeyword(
  { requestClient }: Deps,
  params: { keyword: string; accountOnly?: boolean; showAllAliases?: boolean },
): Promise<EitherResult<{ result: CompletionProfile[]; hasMore: boolean }>> {
  const response = await requestClient.request('RecipientSearchRecipients', {
    keyword: params.keyword,
    accountOnly: toNumericBoolean(params.accountOnly),
    showAllAliases: toNumericBoolean(params.showAllAliases),
  });
  const keyword = foldText(params.keyword.trim());
  // Who has written to the user under another's address isn't meant by it, also if it is a part of
  // their own, as in `"ann@x.example"@y.example`.
  const isMeant = ({ sourceType, email, primaryEmail, displayEmail }: CompletionProfile) =>
    sourceType !== 'RECOMMEND_CONTACT' ||
    !keyword.includes('@') ||
    [email, primaryEmail, displayEmail].some((address = '') =>
      foldText(address)
        .replace(/@(?=.*@)/g, '')
        .includes(keyword),
    );
  return response.applyOnOk(({ dataList, hasMore = false }) => ({
    result: dataList.filter(isMeant),
    hasMore,
  }));
}

/** Finds out the kind of each recipient, for instance which of them are mail groups. */
export function resolveRecipients({ requestClient }: Deps, recipients: readonly MailPerson[]) {
  return requestClient.request('RecipientSetRecipientName', {
    recipients: JSON.stringify(recipients.map(({ email, name }) => ({ email, name }))),
    includeKeywords: '1',
  });
}

/** One entry per email address; its type is "NOT_FOUND" if the directory does not know it. */
export async function getPeopleDetailByEmails({ requestClient }: Deps, emails: readonly string[]) {
  const response = await requestClient.request('BatchGetEmailInfo', { emails: [...emails] });
  return response.applyOnOk(({ infos }) => infos);
}

/** One result per email address, in order; without `detail` if it has no certificate. */
export async function getContactSMIMEPublicKeys(
  { requestClient }: Deps,
  emails: readonly string[],
): Promise<EitherResult<EitherResult<{ detail?: unknown }>[]>> {
  if (emails.length === 0) return ok([]);
  const response = await requestClient.request('AccountGetBatchContactSMIMEPublicKeys', {
    emails: [...emails],
  });
  return response.applyOnOk((results) => results.map((result) => deserializeResult(result)));
}

export async function getSuggestionMeetingRoom({ requestClient }: Deps) {
  return requestClient.request('DirectoryGetSuggestedMeetingRooms', {});
}
