export const OFFLINE_LINE =
  'Loaded maps are for Free Play, Exhibition and LAN with anti-cheat off. Unload before going online.';
