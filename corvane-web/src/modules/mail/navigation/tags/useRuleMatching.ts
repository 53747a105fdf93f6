import type { BasicError } from 'corvane-err-utils';
import { VersionMutex } from 'corvane-utils';
import { useEffect, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

const MaxSampleCount = 12;

export interface RuleMatching {
  mailIds: readonly string[];
  isMatching: boolean;
  hasStartedMatching: boolean;
  error?: BasicError;
}

/** Collects sample mails for a rule page by page. A new run replaces the one before. */
export function useRuleMatching() {
  const { requestClient } = useCoreSDK();
  const [runs] = useState(() => new VersionMutex());
  const [matching, setMatching] = useState<RuleMatching>({
    mailIds: [],
    isMatching: false,
    hasStartedMatching: false,
  });
  useEffect(() => () => void runs.update(), [runs]);

  async function startMatching(description: string) {
    const run = runs.update();
    let mailIds: string[] = [];
    let offset: number | undefined = 0;
    while (offset !== undefined && mailIds.length < MaxSampleCount) {
      setMatching({ mailIds, isMatching: true, hasStartedMatching: true });
      const page: { description: string; offset: number } = { description, offset };
      const result = await requestClient.request('NavigateMatchSmartTagRule', page);
      if (run.isExpired()) return;
      if (result.isErr()) {
        setMatching({ mailIds, isMatching: false, hasStartedMatching: true, error: result.value });
        return;
      }
      mailIds = [...new Set([...mailIds, ...result.value.mailIds])].slice(0, MaxSampleCount);
      offset = result.value.nextOffset;
    }
    setMatching({ mailIds, isMatching: false, hasStartedMatching: true });
  }
  return { matching, startMatching };
}
