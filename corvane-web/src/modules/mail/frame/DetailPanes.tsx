import { useReactiveValue } from 'corvane-component';
import type { MailDetail } from 'corvane-core-sdk';
import {
  Activity,
  type ReactNode,
  startTransition,
  useCallback,
  useEffect,
  useInsertionEffect,
  useMemo,
  useReducer,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { ErrorBoundary } from '#web/components/index.ts';
import { useCoreSDK, useDayChange, useFeatureSet } from '#web/hooks/index.ts';
import { createPaneBodies, PaneBodiesContext } from '../shared/paneBodies.ts';
import { type ReadTiming, ReadTimingContext } from '../shared/readTiming.ts';
import { transformBodyAhead } from '../shared/transformedBodies.ts';

interface DetailPanesProps {
  id?: string;
  startedAtMs?: number;
  isResumed?: boolean;
  /** The mail that the user will probably open next. Its pane is rendered while the page is idle. */
  nextMailId?: string;
  /** A longer mail isn't rendered ahead. */
  maxLengthAhead: number;
  renderOpen: (id: string) => ReactNode;
  renderAhead: (mailId: string) => ReactNode;
}

/**
 * The pane of the open item, and out of sight the one that the user will probably open next: without
 * effects, which mark mail as read and load its images, and outside the document.
 */
export function DetailPanes(props: DetailPanesProps) {
  const { id, nextMailId, startedAtMs, isResumed } = props;
  // Made here, since React would render the whole view again for one that it has created.
  const [host] = useState(createContainer);
  const placeHost = useCallback(
    (element: HTMLElement | null) => {
      // Frames inside would load again if it moved.
      if (element && host.parentNode !== element) element.append(host);
    },
    [host],
  );
  const { openKey, ahead } = usePaneKeys(id, useMailAhead(nextMailId, props.maxLengthAhead));
  return (
    <>
      <div ref={placeHost} style={{ display: 'contents' }} />
      {id && (
        <DetailPane
          key={openKey}
          host={host}
          isOpen
          startedAtMs={startedAtMs}
          isResumed={isResumed}
        >
          {props.renderOpen(id)}
        </DetailPane>
      )}
      {ahead && (
        <DetailPane key={ahead.key} host={host} isOpen={false}>
          {props.renderAhead(ahead.mailId)}
        </DetailPane>
      )}
    </>
  );
}

interface MailAhead {
  mailId: string;
  detail: MailDetail;
  /** Changes at midnight, when "today" gets another meaning. */
  day: number;
}

function useMailAhead(mailId: string | undefined, maxLength: number): MailAhead | undefined {
  const { mailSDK } = useCoreSDK();
  const { transformMailBody } = useFeatureSet();
  const model = useMemo(
    () => (mailId ? mailSDK.getMailDetailRM({ mailId }) : undefined),
    [mailSDK, mailId],
  );
  // Following the model also keeps it in the cache.
  const detail = useReactiveValue(model).value?.detail;
  const [transformed, setTransformed] = useState<MailDetail>();
  useEffect(() => {
    let isCurrent = true;
    async function transform({ mailId: id, body, html }: MailDetail) {
      if (body && html && transformMailBody) {
        await transformBodyAhead({ mailId: id, body, transformMailBody });
      }
      if (isCurrent) startTransition(() => setTransformed(detail));
    }
    if (detail?.body !== undefined && detail.body.length < maxLength) void transform(detail);
    return () => {
      isCurrent = false;
    };
  }, [detail, maxLength, transformMailBody]);

  const { onDayChange } = useDayChange();
  const [day, startDay] = useReducer((count: number) => count + 1, 0);
  useEffect(() => onDayChange(startDay), [onDayChange]);
  return useMemo(
    () => (mailId && detail && detail === transformed ? { mailId, detail, day } : undefined),
    [mailId, detail, transformed, day],
  );
}

interface PaneKeys {
  id?: string;
  openKey: number;
  ahead?: MailAhead & { key: number };
  lastKey: number;
}

/** A pane that was rendered ahead keeps its key when it opens, unless its mail has changed since. */
function usePaneKeys(id: string | undefined, mail: MailAhead | undefined): PaneKeys {
  const [keys, setKeys] = useState<PaneKeys>({ openKey: 0, lastKey: 0 });
  const isCurrent = keys.ahead?.detail === mail?.detail && keys.ahead?.day === mail?.day;
  const wanted = mail?.mailId === id ? undefined : mail;
  if (keys.id === id && (wanted ? isCurrent : !keys.ahead)) return keys;

  let { openKey, lastKey } = keys;
  if (keys.id !== id) {
    const isReady = isCurrent && keys.ahead?.mailId === id;
    openKey = isReady && keys.ahead ? keys.ahead.key : ++lastKey;
  }
  const next = { id, openKey, ahead: wanted && { ...wanted, key: ++lastKey }, lastKey };
  setKeys(next);
  return next;
}

function createContainer(): HTMLElement {
  const container = document.createElement('div');
  // In the accessibility tree, it would hide from Orca what follows a closed mail, which then reads nothing.
  container.role = 'none';
  container.style.display = 'contents';
  return container;
}

function DetailPane({
  host,
  isOpen,
  startedAtMs,
  isResumed,
  children,
}: ReadTiming & { host: HTMLElement; children: ReactNode }) {
  const [container] = useState(createContainer);
  const [bodies] = useState(createPaneBodies);
  // The layout effects of the pane need it in the document, and there may be no return from them.
  useInsertionEffect(() => {
    if (!isOpen) return;
    host.replaceChildren(container);
    bodies.open();
  }, [host, isOpen, container, bodies]);
  const timing = useMemo(
    () => ({ isOpen, startedAtMs, isResumed }),
    [isOpen, startedAtMs, isResumed],
  );

  function handleError(_error: Error, thrown: unknown) {
    if (isOpen) throw thrown;
    return null;
  }
  return createPortal(
    <ErrorBoundary fallback={handleError}>
      <Activity mode={isOpen ? 'visible' : 'hidden'}>
        <PaneBodiesContext value={bodies}>
          <ReadTimingContext value={timing}>{children}</ReadTimingContext>
        </PaneBodiesContext>
      </Activity>
    </ErrorBoundary>,
    container,
  );
}
