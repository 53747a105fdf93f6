import { usePromiseResource } from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import type { MailGroupInfo } from 'corvane-request-routes';
import { useEffect } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

/** What is known about an email address; so far only its mail group. Undefined while loading. */
export function usePeopleDetail({
  email,
  scopes,
}: {
  email: string;
  scopes: readonly 'mailGroup'[];
}) {
  const { peopleSDK } = useCoreSDK();
  const wantsGroup = scopes.includes('mailGroup');
  const { resource, connectPromise } = usePromiseResource<{
    mailGroupInfoRes?: EitherResult<MailGroupInfo>;
  }>();
  useEffect(
    () =>
      connectPromise(async () =>
        wantsGroup ? { mailGroupInfoRes: await peopleSDK.getMailGroupInfo(email) } : {},
      ),
    [connectPromise, peopleSDK, email, wantsGroup],
  );
  return resource?.data;
}
