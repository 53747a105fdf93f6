/*
 * Runs a rule against the mailbox and publishes the samples after each page, so the list grows
 * while matching goes on. Each run takes a version, and a newer run or an unmount makes it expire.
 * An expired run stops at its next answer without touching the state.
 */
import type { BasicError } from 'corvane-err-utils';
import type { RequestResponse } from 'corvane-request-routes';
import { VersionMutex } from 'corvane-utils';
import { useEffect, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

const MaxSampleCount = 12;

export type SampleMail = RequestResponse<'NavigateMatchSmartTagRule'>['mails'][number];

export interface RuleMatching {
  mails: readonly SampleMail[];
  isMatching: boolean;
  hasStartedMatching: boolean;
  error?: BasicError;
}

/** Collects sample mails for a rule page by page. A new run replaces the one before. */
export function useRuleMatching() {
  const { requestClient } = useCoreSDK();
  const [runs] = useState(() => new VersionMutex());
  const [matching, setMatching] = useState<RuleMatching>({
    mails: [],
    isMatching: false,
    hasStartedMatching: false,
  });
  // Raising the version on unmount makes a pending run expire, so it neither sets state nor
  // requests another page.
  useEffect(() => () => void runs.update(), [runs]);

  async function startMatching(description: string) {
    const run = runs.update();
    let mails: SampleMail[] = [];
    let offset: number | undefined = 0;
    // Ends when the service names no next offset or 12 samples are there. A page without matches
    // but with a next offset carries on.
    while (offset !== undefined && mails.length < MaxSampleCount) {
      setMatching({ mails, isMatching: true, hasStartedMatching: true });
      const page: { description: string; offset: number } = { description, offset };
      const result = await requestClient.request('NavigateMatchSmartTagRule', page);
      // Has to follow the await directly, before the answer is used, or an old rule's mails could
      // overwrite the new run's.
      if (run.isExpired()) return;
      if (result.isErr()) {
        // Keeps the mails from earlier pages next to the error.
        setMatching({ mails, isMatching: false, hasStartedMatching: true, error: result.value });
        return;
      }
      // New mail shifts the pages, so a sample can come twice.
      const byId = new Map([...mails, ...result.value.mails].map((mail) => [mail.mailId, mail]));
      mails = [...byId.values()].slice(0, MaxSampleCount);
      offset = result.value.nextOffset;
    }
    setMatching({ mails, isMatching: false, hasStartedMatching: true });
  }
  return { matching, startMatching };
}
