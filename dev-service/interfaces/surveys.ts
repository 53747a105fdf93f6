/*
 * Answers the survey list for one project and file name, refuses other names with a 404, and
 * serves the script and style sheet from the folder `surveys/ui`.
 */
import { readFileSync } from 'node:fs';
import { json, type ServiceResponse, text } from '../http/ServiceResponse.ts';
import { createSampleSurveys } from '../surveys/sampleSurveys.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

const uiFolder = '/orvik/tracker-plugin-survey-ui/1.0.0';

/** Pages of other origins may read it. */
function share(response: ServiceResponse): ServiceResponse {
  // Needed for the list, which pages fetch; scripts and style sheets load from other origins by
  // plain tags without it. The 404 is shared too, so that a page can read it.
  return { ...response, headers: { ...response.headers, 'access-control-allow-origin': '*' } };
}

const serveUiFile = (name: string, type: string) => ({
  method: 'GET',
  path: `${uiFolder}/${name}`,
  // Read at each request, from a path relative to this module rather than the working directory.
  handle: () =>
    text(readFileSync(new URL(`../surveys/ui/${name}`, import.meta.url), 'utf8'), 200, type),
});

/** The surveys that the client shows, and the script and style sheet that render them. */
export const surveys: ServiceInterface = ({ sampleLanguage }) => [
  {
    method: 'GET',
    path: '/orvik-config/{project}/qnrForm/{file}',
    handle: ({ params: { project, file } }) =>
      share(
        project === 'webmail' && file === 'list.json'
          ? json({ success: true, data: { rows: createSampleSurveys(sampleLanguage.sayOnPage) } })
          : json({ success: false }, 404),
      ),
  },
  serveUiFile('index.js', 'text/javascript'),
  serveUiFile('index.css', 'text/css'),
];
