import type { RequestClient } from 'corvane-request-routes';
import { colleagueEmail, connectTestSdk, startTestClient, unwrap } from 'corvane-testing/node';
import { expect, onTestFinished } from 'vitest';
import type { MailIncrementUpdatePayload } from '../../../events/index.ts';

export const inbox = { folderId: '2' };

type Service = Awaited<ReturnType<typeof startTestClient>>['service'];
type NewMail = Partial<Parameters<Service['control']['receiveMail']>[0]>;

/** Mail 0 has this date, and each further one is a minute older. */
export const newestDate = Date.parse('2024-03-05T12:00:00Z');

/** An SDK whose inbox holds "Mail 0" (the newest) to "Mail <count - 1>", all unread. */
export async function startInbox(
  count: number,
  describeMail: (index: number) => NewMail = () => ({}),
) {
  const { service, stop } = await startTestClient();
  const t = await connectTestSdk(service, colleagueEmail);
  onTestFinished(async () => {
    t.dispose();
    await stop();
  });
  const client: RequestClient = t.client;

  function receive(mail: NewMail): string {
    const from = { name: 'Ann Lee', email: 'ann@firm.example' };
    return service.control.receiveMail({ email: colleagueEmail, from, subject: 'New', ...mail });
  }

  /** Changes mails or conversations on the service without the SDK noticing. */
  async function operate(op: string, ids: readonly string[], argument?: string, kind = 'mails') {
    unwrap(await client.request('MailOperateMails', { op, [kind]: JSON.stringify(ids), argument }));
  }

  async function serviceMails(query: object = inbox) {
    const page = { query: JSON.stringify(query), offset: 0, length: 1000 };
    return unwrap(await client.request('MailQueryMailList', page)).dataList;
  }

  let incrementId: number | undefined;
  /** Delivers what changed on the service since the last call. */
  async function push() {
    const refresh = unwrap(await client.request('NavigateGetTimerRefreshData', { incrementId }));
    incrementId = refresh.incrementId;
    const increments = refresh.mailIncrements as MailIncrementUpdatePayload | undefined;
    t.sdk.eventBus.emit('MailIncrementUpdate', increments ?? {});
  }

  await operate(
    'delete_permanent',
    (await serviceMails()).map(({ mailId }) => mailId),
  );
  const mailIds = Array.from({ length: count }, (_, index) =>
    receive({
      subject: `Mail ${index}`,
      date: newestDate - index * 60_000,
      ...describeMail(index),
    }),
  );
  await push();
  const { mailSDK, eventBus } = t.sdk;
  return {
    ...t,
    service,
    mailSDK,
    emit: eventBus.emit,
    mailIds,
    receive,
    operate,
    serviceMails,
    push,
  };
}

export type Inbox = Awaited<ReturnType<typeof startInbox>>;

export function eventually<Value>(read: () => Value) {
  return expect.poll(read, { interval: 2 });
}

export async function loaded<Model extends { value: { isLoadingMore: boolean } }>(model: Model) {
  await eventually(() => model.value.isLoadingMore).toBe(false);
  return model;
}

export const subjects = (rows: readonly { subject?: string }[]) =>
  rows.map(({ subject }) => subject);

/** The subjects "Mail <from>" up to but excluding "Mail <to>". */
export const range = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => `Mail ${from + index}`);
