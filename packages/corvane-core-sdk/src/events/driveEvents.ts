interface DriveLocation {
  owner: string;
  driveType: string;
  folderId?: string;
}

type DriveFile = DriveLocation & { fileId: string };

export interface DriveEvents {
  DriveFilesAdd: { files: readonly DriveFile[] };
  DriveFilesDelete: { files: readonly DriveFile[] };
  DriveFolderAdd: { folderName: string };
  DriveFileInfoChange: { fileId: string; fileName?: string; fileDescription?: string };
  DriveFilesCopy: { destination: DriveLocation };
  DriveFilesMove: {
    source: DriveLocation & { fileIdList: readonly string[] };
    destination: DriveLocation;
  };
}
