import { expect, it } from 'vitest';
import { render } from 'vitest-browser-react';
import type { OperationReport, OperationReporter } from '#web/service/operationTracker/index.ts';
import { OperationOutcomeMarker, useOperationMonitor } from './useOperationMonitor.ts';
import { useTriggeredOperationMonitor } from './useTriggeredOperation.ts';

interface SearchProps {
  state: 'loading' | 'FAILURE' | 'SUCCESS';
  query: string;
  isStale?: boolean;
  startedAtMs?: number;
}

function Search(props: SearchProps & { reporter: OperationReporter }) {
  const { state, query, isStale, startedAtMs, reporter } = props;
  const phase = state === 'loading' ? 'PENDING' : 'SETTLED';
  const common = { eventType: 'MAIL_SEARCH', scopeKey: query, reporter };
  const initial = useOperationMonitor({
    ...common,
    phase,
    startedAtMs,
    canComplete: !isStale,
    restartCompletedOperationOnPending: false,
  });
  const retry = useTriggeredOperationMonitor<string>({
    ...common,
    resolveState: () => ({ phase }),
    getAttributes: (trigger) => ({ trigger }),
  });
  return (
    <>
      <button type="button" onClick={() => retry.start('retry')}>
        Retry
      </button>
      {state !== 'loading' && (
        <OperationOutcomeMarker
          monitor={retry.operation ?? initial}
          outcome={state}
          errorCode="E"
        />
      )}
    </>
  );
}

async function startSearch() {
  const reports: OperationReport[] = [];
  const reporter: OperationReporter = { report: (report) => reports.push(report) };
  const screen = await render(<Search state="loading" query="crane" reporter={reporter} />);
  const show = (state: SearchProps['state'], props?: Partial<SearchProps>) =>
    screen.rerender(<Search state={state} query="crane" reporter={reporter} {...props} />);
  return { reports, show, retry: () => screen.getByRole('button').click() };
}

it('reports each try of a failing search exactly once', async () => {
  const { reports, show, retry } = await startSearch();
  await show('FAILURE');
  for (const outcome of ['FAILURE', 'SUCCESS'] as const) {
    const before = reports.length;
    await retry();
    await retry();
    expect(reports).toHaveLength(before);
    await show('loading');
    await show(outcome);
  }
  await show('loading');
  await show('SUCCESS');
  expect(reports.map((it) => [it.outcome, it.errorCode, it.attributes?.trigger])).toEqual([
    ['FAILURE', 'E', undefined],
    ['FAILURE', 'E', 'retry'],
    ['SUCCESS', undefined, 'retry'],
  ]);
});

it("reports neither a stale result nor an abandoned retry, and takes the request's start", async () => {
  const { reports, show, retry } = await startSearch();
  await retry();
  await show('SUCCESS', { query: 'quay', isStale: true });
  expect(reports).toEqual([]);
  await show('SUCCESS', { query: 'quay', startedAtMs: Date.now() - 60_000 });
  expect(reports).toHaveLength(1);
  expect(reports[0]?.durationMs).toBeGreaterThanOrEqual(60_000);
});
