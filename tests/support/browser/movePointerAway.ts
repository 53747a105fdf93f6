// Test files that run one after another in a page share its pointer. Where the last one has left it, it
// would hover over whatever opens there.
import { mouse } from './device.ts';

await mouse.move({ x: -1, y: -1 }, { button: 'none' });
