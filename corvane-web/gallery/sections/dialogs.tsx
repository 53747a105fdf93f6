/*
 * Opens the dialogs of the web client from buttons: the standard one in several sizes, a free-form
 * one, one that looks up shared items, and the short questions and notices. The first three kinds
 * are controlled by an open flag in the small component around each, whereas the questions are
 * started by calling a method from a hook. Data and answers are made up here, so no server is
 * asked.
 */
import { err, ok } from 'corvane-err-utils';
import { useState } from 'react';
import {
  CorVaneButton,
  CorVaneFreeFormModal,
  CorVaneModal,
  type CorVaneModalProps,
  designSpecConfirmProps,
  QueryAndAddSharedItemModal,
  useCorVaneModal,
} from '#web/components/index.ts';
import { Specimen, Specimens } from '../Specimen.tsx';

export const title = 'Dialogs';

/**
 * Ends in a space because the long dialog repeats it 40 times, and the copies would otherwise run
 * together.
 */
const rules =
  'Mails from these senders go to the folder Newsletters. They are marked as read after a week and deleted after a month. ';

/**
 * Takes the label out and hands the remaining props to the dialog. The flag and both handlers come
 * after the spread, so they win over a caller's own, and OK closes the dialog just as Cancel does.
 */
function ModalSpecimen({ label, ...props }: { label: string } & CorVaneModalProps) {
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <Specimen label={label}>
      <CorVaneButton onClick={() => setOpen(true)}>Open</CorVaneButton>
      <CorVaneModal {...props} open={open} onOk={close} onCancel={close} />
    </Specimen>
  );
}

/**
 * The hook returns the methods together with a contextHolder, which is rendered beside the buttons
 * that call them.
 */
function Confirmations() {
  const [modal, contextHolder] = useCorVaneModal();
  // The const assertion keeps these as literals, so that modal[kind] is typed as one of its
  // methods.
  const kinds = ['confirm', 'info', 'success', 'warning', 'error'] as const;
  return (
    <>
      {contextHolder}
      {kinds.map((kind) => (
        <Specimen key={kind} label={kind}>
          <CorVaneButton
            onClick={() =>
              modal[kind]({
                ...designSpecConfirmProps,
                title: 'Delete the folder Newsletters?',
                content: 'Its 214 mails go to the deleted items.',
                okText: 'Delete',
                cancelText: 'Cancel',
              })
            }
          >
            Ask
          </CorVaneButton>
        </Specimen>
      ))}
    </>
  );
}

/**
 * No cancel handler is passed, so the flag goes back to false through the Start button alone.
 */
function FreeForm() {
  const [open, setOpen] = useState(false);
  return (
    <Specimen label="free form">
      <CorVaneButton onClick={() => setOpen(true)}>Open</CorVaneButton>
      <CorVaneFreeFormModal open={open} width={360} title="Welcome">
        <div style={{ padding: 32, textAlign: 'center' }}>
          <p>Your mailbox is ready.</p>
          <CorVaneButton type="primary" onClick={() => setOpen(false)}>
            Start
          </CorVaneButton>
        </div>
      </CorVaneFreeFormModal>
    </Specimen>
  );
}

/**
 * Calendars by owner, with one owner who exists but shares nothing.
 */
const shared: Record<string, string[]> = {
  ada: ['Ada’s calendar', 'Holidays of the finance department'],
  nobody: [],
};

/**
 * Mounted only while open, so each opening starts afresh. Adding succeeds for names that begin
 * with 'Ada' and fails for the holidays, which lets both results be seen.
 */
function SharedItem() {
  const [open, setOpen] = useState(false);
  return (
    <Specimen label="shared item: try ada, nobody, else">
      <CorVaneButton onClick={() => setOpen(true)}>Open</CorVaneButton>
      {open && (
        <QueryAndAddSharedItemModal
          title="Add a shared calendar"
          onHide={() => setOpen(false)}
          querySharedItems={async (owner) => {
            // An empty array is truthy: 'nobody' gives a successful, empty result, while 'else'
            // finds undefined and gives the USER_NOT_FOUND error.
            const items = shared[owner];
            return items
              ? ok(items.map((name) => ({ id: name, name })))
              : err({ code: 'USER_NOT_FOUND', reason: 'no such user', traceId: 'b1946ac92492' });
          }}
          onAddSharedItem={async ({ name }) => ({ isSuccess: name.startsWith('Ada') })}
        />
      )}
    </Specimen>
  );
}

export function Section() {
  return (
    <>
      <Specimens title="Dialog">
        <ModalSpecimen
          label="small"
          size="S"
          titleOption={{ title: 'New folder', closable: true }}
          okText="Create"
        >
          {rules}
        </ModalSpecimen>
        <ModalSpecimen
          label="medium, long content, something at the footer's start"
          titleOption={{ title: 'Rule for newsletters', closable: true }}
          footerLeading="Applies to new mails"
          okButtonProps={{ danger: true }}
          okText="Delete rule"
        >
          {rules.repeat(40)}
        </ModalSpecimen>
        <ModalSpecimen
          label="large, with a height of its own"
          size="L"
          titleOption={{ title: 'Rules', closable: true }}
          contentOption={{ flexBasis: 400 }}
        >
          {rules}
        </ModalSpecimen>
        <FreeForm />
        <SharedItem />
      </Specimens>
      <Specimens title="Questions and notices">
        <Confirmations />
      </Specimens>
    </>
  );
}
