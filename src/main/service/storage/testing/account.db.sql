CREATE TABLE "Account" ("id" integer PRIMARY KEY AUTOINCREMENT NOT NULL, "name" varchar NOT NULL, "email" varchar NOT NULL DEFAULT (''), "type" varchar NOT NULL DEFAULT ('pst'), "status" varchar NOT NULL DEFAULT ('initialized'), "connectionConfig" varchar NOT NULL, "relativeDataPath" varchar NOT NULL, "retainedOnly" boolean NOT NULL DEFAULT (0), "createdAt" integer NOT NULL DEFAULT (CURRENT_TIMESTAMP));
CREATE TABLE "PendingAccountCleanup" ("cleanupId" integer PRIMARY KEY AUTOINCREMENT NOT NULL, "accountEmail" varchar NOT NULL, "relativeDataPath" varchar NOT NULL);
INSERT INTO Account VALUES (1, 'Clara', 'clara@northmere.example', 'corvane', 'initialized', '', 'accounts/1', 0, '2026-12-27 20:16:59');
INSERT INTO Account VALUES (2, 'Archive', '', 'pst', 'initialized', '{}', 'pst-1', 1, '2026-12-27 20:16:59');
INSERT INTO PendingAccountCleanup VALUES (1, 'x', 'accounts/0');
