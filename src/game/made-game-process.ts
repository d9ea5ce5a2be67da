// For tests on Linux: a process that looks like the game from outside, and talks on a port as the game does.
import { spawn } from 'node:child_process';
import { once } from 'node:events';

export interface MadeGame {
  pid: number;
  port: number;
  /** Sends a text to whoever is connected. */
  say(text: string): void;
  /** Ends the process, as a player does who closes the game. */
  stop(): Promise<void>;
}

const PROGRAM = `
process.title = 'RocketLeague.exe';
const sockets = new Set();
const server = require('node:net').createServer(socket => {
  sockets.add(socket);
  socket.on('error', () => {}).on('close', () => sockets.delete(socket));
});
server.listen(0, '127.0.0.1', () => console.log(server.address().port));
process.stdin.on('data', text => sockets.forEach(socket => socket.write(text)));
process.stdin.on('end', () => process.exit());
`;

export async function startMadeGame(user?: number): Promise<MadeGame> {
  const game = spawn(process.execPath, ['-e', PROGRAM], {
    uid: user,
    gid: user,
    stdio: ['pipe', 'pipe', 'inherit'],
  });
  const [port] = await once(game.stdout, 'data');
  return {
    pid: game.pid!,
    port: Number(port),
    say: text => void game.stdin.write(text),
    async stop() {
      game.stdin.end();
      await once(game, 'exit');
    },
  };
}
