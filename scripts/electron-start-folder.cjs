// Starts the app folder given as the first argument, as Electron's own default app does. It becomes the
// app of a packed runtime that comes without one.
const { app } = require('electron');
const path = require('node:path');

const folder = path.resolve(process.argv[1]);
const { main, name, version } = require(path.join(folder, 'package.json'));
app.setName(name);
app.setVersion(version);
app.setAppPath(folder);
require(path.join(folder, main));
