// Every app on a computer sees the game that runs there, so what starts the game and what waits for its end take turns.
import './custom-maps';
import './recording';
