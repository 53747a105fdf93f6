import { jsonParse, jsonStringify } from 'corvane-spec';

/** A request to save or send a mail, without the list of the pictures in the mail's text. */
export function removeResourceListFromSaveSendRequest<Request extends { mailJsonData: string }>(
  request: Request,
): Request {
  const mail = jsonParse(request.mailJsonData);
  if (mail.isErr()) return request;
  const written = jsonStringify({ ...(mail.value as object), resourceList: undefined });
  return written.isOk() && written.value ? { ...request, mailJsonData: written.value } : request;
}
