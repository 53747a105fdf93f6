import { emailKey, type MailBox, mailBoxToPerson } from 'corvane-spec';
import type { PeopleNavKey } from '../peopleNavigation.ts';

export interface ResultBoxConfig {
  id: string;
  name: string;
  maxCount?: number;
}

export type SelectItem =
  /** A person, a mail group or a meeting room. */
  | { type: 'mail_user'; addr: string; name?: string }
  | { type: 'mail_dept'; mailDeptId: string; name: string };

/** The items of each result box, by its id. */
export type SelectedPeople = Readonly<Record<string, readonly SelectItem[] | undefined>>;

export interface SelectPeopleParams {
  resultBoxList: readonly ResultBoxConfig[];
  defaultActiveResultBoxId?: string;
  defaultSelectedPeople?: SelectedPeople;
  /** The only sources to offer; by default all that the account has. */
  enablePeopleTypes?: readonly PeopleNavKey[];
  enableSelectDepartment?: boolean;
  searchPlaceholder?: string;
  directoryLabel?: string;
  okText?: string;
  /**
   * Gets what is chosen so far, so that the backup of the form has it, and undefined once the picker is
   * closed.
   */
  onChoosing?: (people: SelectedPeople | undefined) => void;
}

export function toUserItem({ addr, name }: MailBox): SelectItem {
  return { type: 'mail_user', addr, name };
}

/** The people of a result box, without its departments. */
export function getSelectedMailboxes(items: readonly SelectItem[] = []) {
  return items.flatMap((item) =>
    item.type === 'mail_user' ? { addr: item.addr, name: item.name ?? '' } : [],
  );
}

export const getSelectedPeople = (items: readonly SelectItem[] | undefined) =>
  getSelectedMailboxes(items).map(mailBoxToPerson);

export function identifyItem(item: SelectItem): string {
  return item.type === 'mail_dept' ? `department ${item.mailDeptId}` : emailKey(item.addr);
}

/** Appends what the box lacks, as far as it has room. */
export function addItems(
  box: readonly SelectItem[],
  added: readonly SelectItem[],
  maxCount = Number.POSITIVE_INFINITY,
): { items: readonly SelectItem[]; isFull: boolean } {
  const known = new Set(box.map(identifyItem));
  const fresh = added.filter((item) => {
    const id = identifyItem(item);
    return !known.has(id) && known.add(id);
  });
  const room = Math.max(0, maxCount - box.length);
  return { items: box.concat(fresh.slice(0, room)), isFull: fresh.length > room };
}
