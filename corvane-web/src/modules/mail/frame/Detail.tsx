import { CloseIcon, OpenTabIcon } from 'corvane-component';
import { MailItemType } from 'corvane-interface';
import { memo, Suspense, use, useDeferredValue, useMemo } from 'react';
import { useApp } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { DetailPaneProps } from '../reading/index.ts';
import { NoMail } from '../reading/NoMail.tsx';

type ReadingModule = typeof import('../reading/index.ts');

let loading: Promise<ReadingModule> | undefined;

/** Unlike `lazy`, a module that was loaded ahead renders without suspending first. */
export function preloadReadingPane(): Promise<ReadingModule> {
  if (!loading) {
    const started: Promise<ReadingModule> = import('../reading/index.ts').then((value) => {
      // `use` reads a promise with these fields synchronously.
      Object.assign(started, { status: 'fulfilled', value });
      return value;
    });
    loading = started;
  }
  return loading;
}

interface DetailProps extends Pick<DetailPaneProps, 'readTiming' | 'highlightKeywords'> {
  id?: string;
  type?: MailItemType;
  locateMailId?: string;
  onClose: () => void;
}

/** The reading column. It yields to the list, so that a held arrow key moves at full speed. */
export const Detail = memo(function Detail(props: DetailProps) {
  const shown = useDeferredValue(props);
  return (
    <Suspense>
      {props.id && shown.id ? <ItemDetail {...shown} id={shown.id} /> : <NoMail />}
    </Suspense>
  );
});

const ItemDetail = memo(function ItemDetail(props: DetailProps & { id: string }) {
  const { id, type, locateMailId, onClose, readTiming } = props;
  const { MailDetailV2, SessionDetailV2 } = use(preloadReadingPane());
  const { t } = useTranslation();
  const { showMailDetail } = useApp().mail;

  const extraHeaderActions = useMemo(() => {
    function openInTab() {
      showMailDetail(
        type === MailItemType.session
          ? { type, sessionId: id, locatedMailId: locateMailId }
          : { type: MailItemType.mail, mailId: id },
      );
      onClose();
    }
    return [
      { title: t('misctext.newtab'), Icon: OpenTabIcon, action: openInTab },
      { title: t('misctext.close'), Icon: CloseIcon, action: onClose },
    ];
  }, [t, showMailDetail, id, type, locateMailId, onClose]);

  const pane = { readTiming, extraHeaderActions, highlightKeywords: props.highlightKeywords };
  if (type === MailItemType.mail) return <MailDetailV2 {...pane} mailId={id} />;
  return <SessionDetailV2 {...pane} sessionId={id} locateMailId={locateMailId} />;
});
