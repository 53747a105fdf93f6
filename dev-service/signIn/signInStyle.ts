import { Html } from './html.ts';

/** How the sign-in pages look, by day and by night. */
export const signInStyle = new Html(`
  :root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif; }
  body {
    margin: 0; min-height: 100vh; display: grid; place-items: center;
    background: light-dark(#f3f5f9, #16181d); color: light-dark(#1c2330, #e7eaf0);
  }
  main {
    box-sizing: border-box; width: min(400px, 100vw - 32px); padding: 32px;
    border-radius: 12px; background: light-dark(#fff, #20242c);
    box-shadow: 0 1px 3px #0002, 0 8px 32px #0001;
  }
  h1 { margin: 0; font-size: 22px; font-weight: 600; }
  p { margin: 4px 0 20px; color: light-dark(#5a6475, #a3acbb); overflow-wrap: anywhere; }
  .account {
    box-sizing: border-box; width: 100%; margin-bottom: 8px; padding: 10px 14px;
    display: flex; gap: 12px; align-items: center; text-align: start;
    font: inherit; color: inherit; text-decoration: none; cursor: pointer;
    border: 1px solid light-dark(#d5dae3, #3a414d); border-radius: 8px; background: none;
  }
  .account:hover { background: light-dark(#f3f6fd, #2a303b); }
  .account:focus-visible, summary:focus-visible { outline: 2px solid #3954e4; outline-offset: 2px; }
  .account[autofocus] { border-color: #3954e4; }
  .account span:last-child { min-width: 0; font-size: 14px; overflow-wrap: anywhere; }
  .avatar {
    flex: none; width: 36px; height: 36px; display: grid; place-items: center;
    border-radius: 50%; background: #3954e4; color: #fff; font-size: 13px; font-weight: 600;
  }
  summary { margin: 12px 0; cursor: pointer; color: light-dark(#3954e4, #93a4ff); }
`);
