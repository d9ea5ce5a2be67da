// `npm start`: sets up what is missing, builds the app and opens its window.
import { readyApp } from './ready-app.mjs';
import { endWith, openWindow } from './window.mjs';

endWith(openWindow(await readyApp(), process.argv.slice(2)));
