/*
 * Defines the record of an app's connection and its flows, which starts out disconnected and
 * empty.
 */
import { defineRecord } from './defineRecord.ts';

export const teamsAppCode = 'MICROSOFT_TEAMS';

export const integratedApp = defineRecord<{
  isConnected: boolean;
  flows: {
    id: string;
    requestId: string;
    expiresAt: number;
    stage: 'PROCESSING' | 'COMMITTED' | 'FAILED';
  }[];
}>('integratedApp', { isConnected: false, flows: [] });
