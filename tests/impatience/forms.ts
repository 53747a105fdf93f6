/*
 * Fills in the app's forms as a hurried user would, then compares what was typed with what the
 * backend holds. `fillForm` goes on with the form in front or has `openForm` provide one, and
 * `writeInto` types random words into it. The two halves meet in `user.forms`: each form keeps the
 * words that landed in its fields, and `checkForms` looks for exactly these in the stored
 * documents and on screen. Typing that isn't added to `form.words` would therefore show up as
 * foreign text or not be checked.
 */
import { ContactsSystemFolderIds } from 'corvane-interface';
import type { Random } from '../writing/random.ts';
import { type Form, type FormKind, formKinds } from './formKinds.ts';
import type { ImpatientUser } from './ImpatientUser.ts';
import { againMs, lookElsewhere } from './interruptions.ts';
import { findAll, findButton, findQuestion, isShown, nameOf, textOf } from './screen.ts';
import { findWords } from './Writing.ts';

const controls = 'button, [role="tab"], [role="treeitem"], [role="menuitem"], a';

function findControl(path: string): HTMLElement | undefined {
  // Reversing puts the last part first: "Settings pages/Signatures" gives the name "Signatures"
  // within the menu "Settings pages", while "Calendar" has no menu and matches anywhere.
  const [name = '', menu] = path.split('/').reverse();
  return findAll(controls).findLast(
    (control) =>
      nameOf(control) === name &&
      !control.closest('[inert]') &&
      (!menu || control.closest(`[aria-label="${menu}"]`)),
  );
}

/**
 * An aria-label wins, then the element that `aria-labelledby` points to, then the first label
 * element. Editable elements that aren't inputs have no `labels`, hence the type check. Without
 * any of these the result is undefined, not an empty string.
 */
function labelOf(field: HTMLElement): string | undefined {
  const labelledBy = document.getElementById(field.getAttribute('aria-labelledby') ?? '');
  const hasLabels = field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement;
  const label = labelledBy ?? (hasLabels ? field.labels?.[0] : undefined);
  return field.ariaLabel ?? label?.textContent.trim();
}

const findField = (name: string) =>
  findAll('input, textarea, [contenteditable="true"]').findLast(
    (field) => labelOf(field) === name && !field.closest('[inert]'),
  );

const readField = (field: HTMLElement) =>
  field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement
    ? field.value
    : textOf(field);

/** The form that the user has in front, if any. */
const findOpenForm = (user: ImpatientUser) => user.forms.findLast(({ field }) => isShown(field));

/** Opens what was saved before. */
async function editSaved(user: ImpatientUser, kind: FormKind, random: Random) {
  // Forms without words are left out, because a word is the only means of finding the item in the
  // list again.
  const saved = user.forms.filter((form) => form.kind === kind && form.words.length > 0);
  if (saved.length === 0 || !kind.saved) return undefined;
  const { item: itemSelector, editor } = kind.saved;
  const [word = ''] = random.pick(saved).words;
  // Searches afresh on each call, so that a list rendered anew during the wait doesn't leave an
  // outdated element behind.
  const findItem = () => findAll(itemSelector).find((item) => textOf(item).includes(word));
  await user.waitFor(findItem, random);
  const item = findItem();
  if (!item) return undefined;
  // The button within the item goes first, so that another item's isn't taken. If there is none,
  // the item is clicked below and the button may be anywhere on the page.
  const findEditor = () => findButton(editor, findItem()) ?? findButton(editor);
  if (!findButton(editor, item)) await user.click(item);
  await user.waitFor(findEditor, random);
  if (!(await user.click(findEditor()))) return undefined;
  await user.waitFor(() => findField(kind.fields[0] ?? ''), random);
  const field = findField(kind.fields[0] ?? '');
  // On a slow connection, the button can still be that of the one before.
  const form = field && saved.find(({ words: [first = ''] }) => readField(field).includes(first));
  if (!form) return undefined;
  user.note(`edits ${form.name}`);
  // Changes the entry that is already in `user.forms` instead of adding one. New words join the
  // old ones, so `checkForms` still expects a single document for them.
  return Object.assign(form, { field });
}

async function openForm(user: ImpatientUser, random: Random): Promise<Form | undefined> {
  const kind = random.pick(formKinds);
  if (findQuestion()) return undefined;
  for (const name of kind.path) {
    // Stops at the first place where the opener is in sight, so someone who is already there
    // doesn't navigate again.
    if (findControl(kind.opener)) break;
    await user.waitFor(() => findControl(name), random);
    user.note(`goes to ${name}`);
    await user.click(findControl(name));
  }
  await user.waitFor(() => findControl(kind.opener), random);
  // Going there can bring back a form that was left open earlier. It is continued, even if its
  // kind isn't the one picked.
  const open = findOpenForm(user);
  if (open) return open;
  const edited = random.chance(0.5) ? await editSaved(user, kind, random) : undefined;
  if (edited) return edited;
  const opener = findControl(kind.opener);
  if (!opener) return undefined;
  // The number counts forms of all kinds: after two others, a contact is "contact 3".
  const name = `${kind.name} ${user.forms.length + 1}`;
  user.note(`opens ${name}`);
  const again = random.chance(0.5) ? random.pick(againMs) : undefined;
  if (!(await user.click(opener, { again }))) return undefined;
  await user.waitFor(() => findField(kind.fields[0] ?? ''), random);
  const field = findField(kind.fields[0] ?? '');
  if (!field) return undefined;
  const form: Form = { kind, name, field, words: [], isDiscarded: false };
  // Added only once its first field exists, since `findOpenForm` and `writeInto` recognise the
  // form by that element.
  user.forms.push(form);
  // For a kind without `wordField` the name is empty, which an unlabelled field doesn't match, as
  // `labelOf` returns undefined for it.
  const wordField = findField(kind.wordField ?? '');
  if (wordField && (await user.click(wordField, { intent: 'text' }))) {
    form.words.push(await user.typeInto(wordField, user.createWord(random), random));
  }
  return form;
}

async function writeInto(user: ImpatientUser, form: Form, fieldName: string, random: Random) {
  const field = findField(fieldName);
  // After a save, another form may be in front.
  if (!field || !isShown(form.field)) return;
  if (!(await user.click(field, { intent: 'text' }))) return;
  await user.press('End', 'text');
  const typeWords = async () => {
    // The leading space keeps the new words apart from the text before the caret.
    const text = ` ${user.createWords(random)}`;
    const landed = await user.typeInto(field, text, random);
    // Counts what landed, not what was meant, so keys that went elsewhere aren't expected in the
    // form later.
    form.words.push(...findWords(landed));
    user.note(`  has typed “${landed}” into ${fieldName} of ${form.name}`);
    return landed === text;
  };
  await typeWords();
  if (field.closest('[aria-modal="true"]') || random.chance(0.6)) return;
  const cause = await lookElsewhere(user, random);
  // Read before typing again, so that the complaint shows where the focus was right after the
  // interruption.
  const focused = document.activeElement?.outerHTML.slice(0, 200);
  // The order matters: the second text is typed only if there was an interruption and the field
  // can still be reached. A complaint follows only if that text didn't land completely.
  if (!cause || !isShown(field) || field.closest('[inert]') || (await typeWords())) return;
  user.complain(`after ${cause}, the caret wasn't in ${fieldName} of ${form.name}: ${focused}`);
}

/** Fills a form, saves it, and often goes on typing while it is saved. */
export async function fillForm(user: ImpatientUser, random: Random): Promise<void> {
  const form = findOpenForm(user) ?? (await openForm(user, random));
  if (!form) return;
  const { fields } = form.kind;
  // The first field always gets words first, because `editSaved` recognises a reopened form by its
  // first word in that field.
  await writeInto(user, form, fields[0] ?? '', random);
  if (random.chance(0.6)) await writeInto(user, form, random.pick(fields), random);
  const isDialog = findField(fields[0] ?? '')?.closest('[aria-modal="true"]');
  // Some forms outside a modal dialog stay open unsaved. Their words must then still be found by
  // `readFields`.
  if (!isDialog && random.chance(0.3)) return;
  const saveCount = 1 + random.upTo(2);
  for (let round = 0; round < saveCount; round++) {
    // Looked up in every round, as a successful save can close the form and take the button with
    // it, which ends the loop.
    const button = findControl(form.kind.submitter ?? 'Save');
    if (!button) return;
    user.note(`saves ${form.name}`);
    await user.click(button, { intent: 'form' });
    // Nothing waits for the save before this, so the words can arrive while it is under way. If
    // the form has closed, `writeInto` returns without typing.
    if (random.chance(0.6)) await writeInto(user, form, random.pick(fields), random);
  }
}

/** What the service keeps of contacts, events and signatures, and what stands in open forms. */
async function readDocuments({ backend, email }: ImpatientUser): Promise<string[]> {
  const contacts = { storageOwner: email, storageType: 'corvane_mt_personalcontact' } as const;
  const page = { offset: 0, length: 100 };
  const listed = await backend.requestAs(email, 'ContactsQueryContactList', {
    ...contacts,
    ...page,
    query: JSON.stringify({ tagId: ContactsSystemFolderIds.AllMailContacts }),
  });
  // These requests start here and run alongside the later ones; `Promise.all` below collects them.
  const details = listed.dataList.map(({ baseInfo }) =>
    backend.requestAs(email, 'ContactsGetContactDetail', { ...contacts, itemId: baseInfo.id }),
  );
  const { dataList: signatures = [] } = await backend.requestAs(
    email,
    'SettingGeneralGetSignatureExtList',
    {},
  );
  const contents = signatures.map(async (signature) => [
    signature,
    await backend.requestAs(email, 'SettingGeneralGetSignatureExt', { signatureId: signature.id }),
  ]);
  const { dataList: events } = await backend.requestAs(email, 'CalendarQueryCalendarEvents', {
    ...page,
    storageOwner: email,
    storageType: 'corvane_mt_calendar' as const,
    query: JSON.stringify({ keywords: ['q'], advancedSearch: true }),
  });
  const eventDetails = events.map(({ id }) =>
    backend.requestAs(email, 'CalendarGetCalendarEventDetail', {
      storageOwner: email,
      storageType: 'corvane_mt_calendar',
      itemId: id,
      full: '1',
    }),
  );
  const groups = await backend.requestAs(email, 'MailGroupGetMyManagementMailGroupList', {
    offset: 0,
    length: 50,
  });
  const documents = await Promise.all([...details, ...contents, ...eventDetails]);
  // Groups are used as listed, without a request for details. Each document becomes one string, so
  // a word counts in whichever property it stands, and the number of matching strings is the
  // number of saved copies.
  return [...documents, ...(groups.dataList ?? [])].map((document) => JSON.stringify(document));
}

/** What stands in all text fields, also in those of tabs behind. */
const readFields = () =>
  [...document.querySelectorAll<HTMLElement>('input, textarea, [contenteditable="true"]')]
    .map(readField)
    .join(' ');

/** The user has agreed to lose the form in front. */
export function discardOpenForm(user: ImpatientUser): void {
  const form = findOpenForm(user);
  if (form) form.isDiscarded = true;
}

/** Whatever was typed into a form is at the service or still in the form, and nowhere else. */
export async function checkForms(user: ImpatientUser): Promise<void> {
  if (user.forms.length === 0) return;
  const documents = await readDocuments(user);
  const fields = readFields();
  for (const form of user.forms) {
    // One shared word is enough to make a document the form's own.
    const own = documents.filter((text) => form.words.some((word) => text.includes(word)));
    if (own.length > 1) user.complain(`${form.name} was saved twice: ${own.join(', ')}`);
    const stored = own.join(' ');
    // With the words A and B, it is enough that A is stored and B still stands in a field. Only a
    // word found in neither place is missing.
    const missing = form.words.filter((word) => !stored.includes(word) && !fields.includes(word));
    if (missing.length > 0 && !form.isDiscarded) {
      user.complain(`${missing.join(', ')} of ${form.name} is missing`);
    }
    // Runs for discarded forms too, as does the check for duplicates: giving up a form excuses
    // only its missing words.
    const foreign = findWords(stored).filter((word) => !form.words.includes(word));
    if (foreign.length > 0) user.complain(`${form.name} has ${foreign.join(', ')} of other texts`);
  }
}
