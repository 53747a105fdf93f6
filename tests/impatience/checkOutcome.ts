import { checkForms } from './forms.ts';
import type { ImpatientUser } from './ImpatientUser.ts';
import { findCompose, readCompose, readLines } from './screen.ts';
import { findWords } from './Writing.ts';

const parse = (html: string) => readLines(new DOMParser().parseFromString(html, 'text/html').body);

/** Compares the service and the screen with what the user meant. */
export async function checkOutcome(user: ImpatientUser, email: string): Promise<void> {
  await checkFolders(user, email);
  await checkWritings(user);
  await checkForms(user, email);
}

async function checkFolders(user: ImpatientUser, email: string): Promise<void> {
  const relocated = user.mails.listRelocated();
  for (const [folderId, name] of [
    ['2', 'Inbox'],
    ['101', 'Alpha'],
  ] as const) {
    const { dataList } = await user.backend.requestAs(email, 'MailQueryMailList', {
      query: JSON.stringify({ folderId }),
      offset: 0,
      length: 100,
    });
    const subjects = new Set(dataList.map(({ subject }) => subject));
    const count = name === 'Inbox' ? 11 : 6;
    for (let index = 1; index <= count; index++) {
      const subject = `${name} ${index}`;
      if (relocated.has(subject) && subjects.has(subject)) {
        user.complain(`“${subject}” should have left its folder`);
      }
    }
  }
}

async function checkWritings(user: ImpatientUser): Promise<void> {
  const outside = await user.backend.control.readOutsideMails({});
  const allWords = user.listWords();
  for (const writing of user.writings) {
    const own = new Set(writing.typed.flatMap(({ text }) => findWords(text)));
    const delivered = outside
      .map((mail) => ({ ...mail, body: parse(mail.body) }))
      .filter((mail) =>
        findWords(`${mail.to} ${mail.subject} ${mail.body}`).some((word) => own.has(word)),
      );
    const recipients = delivered.map(({ to }) => to);
    if (new Set(recipients).size < recipients.length) {
      user.complain(`${writing.name} was delivered twice: ${recipients.join(', ')}`);
    }
    const sent = writing.sends.at(-1);
    const compose = findCompose(writing.composeId ?? '');
    if (delivered.length > 0 && !sent) user.complain(`${writing.name} left without a Send`);
    const [first] = delivered;
    const written = first
      ? { to: recipients, subject: first.subject, body: first.body }
      : compose && readCompose(compose);
    if (!written) user.complain(`${writing.name} is gone`);
    else for (const problem of writing.compare(written, allWords)) user.complain(problem);
    if (first && sent && sent.to.toSorted().join() !== recipients.toSorted().join()) {
      user.complain(`${writing.name} went to ${recipients.join()} instead of ${sent.to.join()}`);
    }
  }
}
