/*
 * Fills the drive with folders and files for Clara, Jonas, Mei and two shared addresses. Small
 * builders describe each tree as nested items, whose content is either bytes or further items. One
 * recursive function then stores a tree: it uploads a file's bytes, adds the entry, shares it, and
 * descends into a folder with the new id as parent. Everything goes into the drive of the one
 * mailbox passed in, and the owner field keeps the trees apart.
 */
import type { Person } from 'corvane-spec';
import { type DriveFolder, netDisk, rootFolderId, transferStation } from '../drive/DriveStore.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { drawBars } from './drawPicture.ts';
import { clara, jonas, mei } from './people.ts';
import { writePdf } from './writePdf.ts';

/**
 * Whether content is an array decides between folder and file, so an empty array makes an empty
 * folder.
 */
interface SampleItem {
  name: string;
  daysAgo: number;
  /** A file's bytes, or a folder's items. */
  content: Buffer | SampleItem[];
  description?: string;
  creator?: Person;
  sharedWith?: Person[];
}

/**
 * The rest comes last and holds what few items need: a description, a creator or the people it is
 * shared with.
 */
const item = (
  name: string,
  daysAgo: number,
  content: SampleItem['content'],
  rest?: Partial<SampleItem>,
): SampleItem => ({ name, daysAgo, content, ...rest });
const pdf = (...lines: string[]) => writePdf(lines);
/**
 * Ends the last line with a line break too, as the others do.
 */
const text = (...lines: string[]) => Buffer.from(`${lines.join('\n')}\n`);

/**
 * A function and not a constant, so the PDFs and pictures are drawn only when the sample is added.
 */
const claraFiles = () => [
  item(
    'Contracts',
    212,
    [
      item('Archive', 190, [
        item('Towage agreement (expired).pdf', 190, pdf('Towage agreement', 'Ended in March.')),
      ]),
      item('Pilotage agreement.pdf', 96, pdf('Pilotage agreement', 'Valid for two years.')),
      item('Baltic Rail framework.pdf', 41, pdf('Framework contract', 'Six trains a week.')),
    ],
    { description: 'Signed copies only. Drafts stay in mail.' },
  ),
  item(
    'Crane 7',
    34,
    [
      item('Inspection report.pdf', 12, pdf('Crane 7 inspection', 'Replace the hoist rope.')),
      item('Downtime by week.png', 5, drawBars([0.2, 0.35, 0.9, 0.6, 0.25])),
      item('Spare parts.csv', 4, text('part,quantity', 'Hoist rope 32 mm,2', 'Brake pad,8')),
    ],
    { description: 'The overhaul with Halvorsen Cranes.', sharedWith: [jonas] },
  ),
  item('Shift plans', 18, []),
  item('Berth plan.csv', 1, text('berth,vessel,day', '12,Nordic Star,Friday')),
  item('Container moves, third quarter.png', 23, drawBars([0.62, 0.74, 0.91])),
  item('Handover notes.txt', 0, text('Gate 3 is closed until noon.', 'Ask Jonas about reefers.')),
  item('Safety briefing.pdf', 58, pdf('Safety briefing', 'Helmets on the quay.'), {
    sharedWith: [jonas, mei],
  }),
  item('海运提单样本.pdf', 73, pdf('Bill of lading', 'Specimen from Haiyun Logistics.')),
];

/**
 * These go to the transfer station and not to the net disk, though their owner is Clara as well.
 */
const transferFiles = () => [
  item('Quay 4 drone survey.pdf', 3, pdf('Drone survey', 'Quay 4, north face.')),
  item('Tender drawings.pdf', 26, pdf('Tender drawings', 'Sheets 1 to 14.')),
];

const jonasFiles = () => [
  item(
    'Night shift',
    27,
    [
      item('Rota.csv', 2, text('week,lead', '41,Aisha Karim', '42,Ben Larsen')),
      item('Radio channels.txt', 27, text('Quay: 12', 'Gate: 14', 'Emergency: 16')),
    ],
    { sharedWith: [clara] },
  ),
  item('Training record.pdf', 120, pdf('Training record', 'Reach stacker, renewed.')),
];

const meiFiles = () => [
  item('Budget summary.pdf', 9, pdf('Budget summary', 'Operations is 3 % under plan.'), {
    sharedWith: [clara],
  }),
];

/**
 * Items without a creator of their own are attributed to the author given for the whole tree.
 */
const quayFiles = () => [
  item('Permits', 64, [item('Dredging permit.pdf', 20, pdf('Dredging permit', 'Until May.'))]),
  item('Cost forecast.csv', 6, text('month,cost', 'October,184000'), { creator: mei }),
  item('Meeting minutes.txt', 2, text('Piling starts on Monday.'), { creator: jonas }),
];

const operationsFiles = () => [
  item('Storm procedure.pdf', 150, pdf('Storm procedure', 'Cranes stop at 20 m/s.'), {
    creator: jonas,
  }),
];

export function addSampleDriveFiles({ drive }: Mailbox): void {
  // Parents are added before their items, which need the parent's id.
  function add(items: SampleItem[], folder: DriveFolder, author: Person) {
    // The creation time lies daysAgo days back, and 7 minutes more for each character of the name.
    // That keeps items of day 0 in the past: the handover notes, with 18 characters, are 126
    // minutes old.
    for (const { name, daysAgo, content, description, creator, sharedWith = [] } of items) {
      // A folder has no bytes, so it gets size 0 and no upload.
      const stored = Array.isArray(content)
        ? { size: 0, uploadId: null }
        : { size: content.length, uploadId: drive.uploads.create(content.length, content) };
      // The name varies the time of day.
      const createdAt = Date.now() - daysAgo * 86_400_000 - name.length * 7 * 60_000;
      const fields = { ...folder, ...stored, name, description, createdAt };
      const { id } = drive.add(fields, creator ?? author);
      // Shares just this entry. The items of a shared folder get no share of their own.
      for (const recipient of sharedWith) drive.share(id, recipient);
      // Passes on the tree's author, not the folder's creator, and keeps owner and storage type.
      if (Array.isArray(content)) add(content, { ...folder, parentId: id }, author);
    }
  }

  // Starts a tree at the top of an owner's net disk.
  const rootOf = (owner: string) => ({ owner, storageType: netDisk, parentId: rootFolderId });
  add(claraFiles(), rootOf(clara.email), clara);
  add(transferFiles(), { ...rootOf(clara.email), storageType: transferStation }, clara);
  add(jonasFiles(), rootOf(jonas.email), jonas);
  add(meiFiles(), rootOf(mei.email), mei);
  add(quayFiles(), rootOf('quay4@northmere.example'), clara);
  add(operationsFiles(), rootOf('operations@northmere.example'), clara);
}
