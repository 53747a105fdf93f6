import { drawBars } from '../sample/drawPicture.ts';
import type { ServiceInterface } from './ServiceInterface.ts';

/** Pictures that mail bodies name by a URL on the service itself. */
export const pictures: ServiceInterface = () => [
  {
    method: 'GET',
    path: '/pictures/forecast.png',
    handle: () => ({
      headers: { 'content-type': 'image/png' },
      body: drawBars([0.4, 0.55, 0.5, 0.7, 0.8, 0.95]),
    }),
  },
];
