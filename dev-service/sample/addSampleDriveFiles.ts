import { writeFileSync } from 'node:fs';
import { type DriveStore, rootFolderId } from '../drive/DriveStore.ts';
import { writePdf } from './writePdf.ts';

export function addSampleDriveFiles(drive: DriveStore): void {
  const storageType = 'corvane_mt_netdisk';
  const addFolder = (parentId: string, name: string) =>
    drive.add({ storageType, parentId, name, size: 0, uploadId: null }).id;
  function addFile(parentId: string, name: string, content: Buffer) {
    const uploadId = drive.createUpload(content.length);
    writeFileSync(drive.contentPath(uploadId), content);
    drive.add({ storageType, parentId, name, size: content.length, uploadId });
  }

  const contracts = addFolder(rootFolderId, 'Contracts');
  addFolder(contracts, 'Archive');
  addFile(
    contracts,
    'Pilotage agreement.pdf',
    writePdf(['Pilotage agreement', 'Valid for two years.']),
  );
  const crane = addFolder(rootFolderId, 'Crane 7');
  addFile(
    crane,
    'Inspection report.pdf',
    writePdf(['Crane 7 inspection', 'Replace the hoist rope.']),
  );
  addFile(rootFolderId, 'Berth plan.csv', Buffer.from('berth,vessel,day\n12,Nordic Star,Friday\n'));
  addFile(
    rootFolderId,
    'Safety briefing.pdf',
    writePdf(['Safety briefing', 'Helmets on the quay.']),
  );
}
