import { createRoot } from 'react-dom/client';
import { App } from './app/App.tsx';
import { OpenElsewhere } from './app/OpenElsewhere.tsx';
import { connectHost, useHostStore } from './platform/host.ts';
import { applyThemeMode } from './ui/theme.ts';
import './ui/tokens.css';

// A page that another one replaced starts anew without a register, so that nothing of the old one rings or sends on.
// The address tells it the language, since only the register can read what is stored.
const ELSEWHERE = '#elsewhere-';
const elsewhere = location.hash.startsWith(ELSEWHERE) && location.hash.slice(ELSEWHERE.length);
if (elsewhere) history.replaceState(null, '', location.pathname);
else {
  connectHost();
  useHostStore.subscribe(({ state }) => {
    if (state !== 'elsewhere') return;
    location.hash = ELSEWHERE + document.documentElement.lang;
    location.reload();
  });
}

applyThemeMode('dark');
const root = document.getElementById('VelnoraPOS');
if (root) createRoot(root).render(elsewhere ? <OpenElsewhere language={elsewhere} /> : <App />);
