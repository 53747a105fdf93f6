export interface FormKind {
  name: string;
  /** What the user clicks to get there, some of it in a menu. */
  path: readonly string[];
  opener: string;
  fields: readonly string[];
  /** A field that must have a single word. */
  wordField?: string;
  submitter?: string;
  /** How the list shows what has been saved, and the button that edits it. */
  saved?: { item: string; editor: string };
}

export const formKinds: readonly FormKind[] = [
  {
    name: 'contact',
    path: ['People', 'All contacts'],
    opener: 'New contact',
    fields: ['First name', 'Last name', 'Note'],
    saved: { item: '[data-row]', editor: 'Edit' },
  },
  {
    name: 'event',
    path: ['Calendar'],
    opener: 'New event',
    fields: ['Title', 'Description'],
    saved: { item: '.vsg-event', editor: 'Edit event' },
  },
  {
    name: 'signature',
    path: ['Settings', 'All settings', 'Settings categories/Mail', 'Settings pages/Signatures'],
    opener: 'Create a signature',
    fields: ['Name', 'Signature'],
    saved: { item: 'tr', editor: 'Edit' },
  },
  {
    name: 'mail group',
    path: ['People', 'Groups I manage'],
    opener: 'New mail group',
    fields: ['Name'],
    wordField: 'Email address',
    submitter: 'Create',
  },
];

export interface Form {
  kind: FormKind;
  name: string;
  /** Its first field, which tells it from another form of its kind. */
  field: HTMLElement;
  words: string[];
  isDiscarded: boolean;
}
