CREATE TABLE "StorageMail" ("itemId" varchar PRIMARY KEY NOT NULL, "folderId" varchar NOT NULL, "mailFrom" varchar, "from" varchar NOT NULL, "to" varchar, "cc" varchar, "bcc" varchar, "subject" varchar, "summary" varchar, "bodyHTML" varchar, "bodyPlain" varchar, "sender" varchar, "read" boolean NOT NULL, "messageId" varchar NOT NULL, "sessionId" varchar NOT NULL, "forwarded" boolean NOT NULL, "replied" boolean NOT NULL, "priority" integer NOT NULL, "date" integer NOT NULL, "extendHeaders" varchar, "replyTos" varchar, "attachList" varchar, "bigAttachList" varchar, "resourceList" varchar, "extData" varchar, "separatedSend" boolean, "tags" varchar, "flag" varchar NOT NULL, "calendar" varchar, "sentStatus" varchar, "isTimingSend" varchar, "revokeStatus" varchar, "confidentialityForSave" varchar, "html" boolean);
CREATE INDEX "StorageMailBySession" ON "StorageMail" ("sessionId") ;
CREATE INDEX "StorageMailByDate" ON "StorageMail" ("folderId", "date", "itemId", "read", "flag", "sessionId") ;
CREATE INDEX "StorageMailWithAttach" ON "StorageMail" ("folderId", "date", "itemId", "read", "flag") WHERE (attachList IS NOT NULL OR bigAttachList IS NOT NULL);
CREATE INDEX "StorageMailWithoutAttach" ON "StorageMail" ("folderId", "date", "itemId", "read", "flag") WHERE (attachList IS NULL AND bigAttachList IS NULL);
CREATE TABLE "MailFolderHistory" ("folderId" varchar PRIMARY KEY NOT NULL, "oldestItemId" varchar, "hasMore" boolean NOT NULL, "oldestDate" integer);
CREATE TABLE "MailFolderSyncKey" ("folderId" varchar PRIMARY KEY NOT NULL, "syncKey" varchar NOT NULL);
CREATE TABLE "UnsentReadMark" ("itemId" varchar PRIMARY KEY NOT NULL, "read" boolean NOT NULL);
CREATE TABLE "UnsentSessionMark" ("sessionId" varchar PRIMARY KEY NOT NULL, "read" boolean NOT NULL, "newestDate" integer NOT NULL);
CREATE TABLE "RemovedMail" ("itemId" varchar PRIMARY KEY NOT NULL, "sessionId" varchar NOT NULL, "stableId" varchar NOT NULL);
CREATE TABLE "resource_content_manifest" ("referenceId" varchar PRIMARY KEY NOT NULL, "sourceFingerprint" varchar NOT NULL, "contentHash" varchar NOT NULL, "byteSize" integer NOT NULL, "contentFormat" varchar NOT NULL);
CREATE INDEX "ResourceContentByHash" ON "resource_content_manifest" ("contentHash") ;
CREATE TABLE MailSearchQueue (
      date INTEGER NOT NULL, itemId TEXT NOT NULL, PRIMARY KEY (date, itemId)
    ) WITHOUT ROWID;
CREATE TABLE MailSearchDocument (
      documentId INTEGER PRIMARY KEY, itemId TEXT NOT NULL UNIQUE
    );
CREATE VIRTUAL TABLE MailSearchText USING fts5(
      subject, sender, recipients, body, attachmentNames,
      content = '', contentless_delete = 1, tokenize = 'unicode61 remove_diacritics 2'
    );
CREATE TRIGGER MailSearchOnInsert AFTER INSERT ON StorageMail
    BEGIN INSERT INTO MailSearchQueue VALUES (new.date, new.itemId) ON CONFLICT DO NOTHING; END;
CREATE TRIGGER MailSearchOnUpdate
    AFTER UPDATE OF "subject", "summary", "from", "to", "cc", "bcc", "date", "attachList", "bigAttachList", "bodyHTML", "bodyPlain", "extendHeaders", "extData", "confidentialityForSave" ON StorageMail
    BEGIN INSERT INTO MailSearchQueue VALUES (new.date, new.itemId) ON CONFLICT DO NOTHING; END;
CREATE TRIGGER MailSearchOnDelete AFTER DELETE ON StorageMail
    BEGIN
      DELETE FROM MailSearchQueue WHERE date = old.date AND itemId = old.itemId;
      INSERT INTO MailSearchQueue SELECT old.date, itemId FROM MailSearchDocument
        WHERE itemId = old.itemId;
    END;
INSERT INTO StorageMail ("itemId", "folderId", "from", "subject", "read", "messageId", "sessionId", "forwarded", "replied", "priority", "date", "flag") VALUES ('1', '2', '{"address":"jonas@northmere.example"}', 'Harbour plan', 1, '<1@northmere.example>', 's', 0, 0, 3, 1700000000000, '');
INSERT INTO MailFolderHistory VALUES ('2', '1', 0, 1700000000000);
INSERT INTO MailFolderSyncKey VALUES ('2', '7');
INSERT INTO UnsentReadMark VALUES ('1', 1);
INSERT INTO resource_content_manifest VALUES ('r', 'f', 'h', 5, 'plain');
