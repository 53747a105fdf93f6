import { calendarPdf } from '../calendar/calendarPdf.ts';
import { peopleFiles } from '../people/peopleFiles.ts';
import { templateFiles } from '../templates/templateFiles.ts';
import { assistantStreams } from './assistantStreams.ts';
import { autodiscover } from './autodiscover.ts';
import { control } from './control.ts';
import { coreApi } from './coreApi.ts';
import { driveFiles } from './driveFiles.ts';
import { files } from './files.ts';
import { keyServer } from './keyServer.ts';
import { pictures } from './pictures.ts';
import { previews } from './previews.ts';
import { push } from './push.ts';
import { reachability } from './reachability.ts';
import { refreshContext } from './refreshContext.ts';
import { requests } from './requests.ts';
import type { ServiceInterface } from './ServiceInterface.ts';
import { servicePages } from './servicePages.ts';
import { settingsPages } from './settingsPages.ts';
import { signIn } from './signIn.ts';
import { startup } from './startup.ts';
import { surveys } from './surveys.ts';
import { telemetry } from './telemetry.ts';
import { translationStream } from './translationStream.ts';
import { updates } from './updates.ts';

/**
 * Every interface that the service implements; a new one gets a file of its own and a line here.
 */
export const serviceInterfaces: ServiceInterface[] = [
  reachability,
  autodiscover,
  signIn,
  startup,
  // Before `requests`, which has general routes for the same paths.
  driveFiles,
  peopleFiles,
  translationStream,
  assistantStreams,
  requests,
  refreshContext,
  keyServer,
  coreApi,
  files,
  pictures,
  previews,
  templateFiles,
  calendarPdf,
  servicePages,
  settingsPages,
  push,
  updates,
  telemetry,
  surveys,
  control,
];
