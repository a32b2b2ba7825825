import { createRoot } from 'react-dom/client';
import { App } from './app/App.tsx';
import { OpenElsewhere } from './app/OpenElsewhere.tsx';
import { connectHost, useHostStore } from './platform/host.ts';
import { applyThemeMode } from './ui/theme.ts';
import './ui/tokens.css';

// A page that another one replaced starts anew without a register, so that nothing of the old one rings or sends on.
const ELSEWHERE = '#elsewhere';
const elsewhere = location.hash === ELSEWHERE;
if (elsewhere) history.replaceState(null, '', location.pathname);
else {
  connectHost();
  useHostStore.subscribe(({ state }) => {
    if (state !== 'elsewhere') return;
    location.hash = ELSEWHERE;
    location.reload();
  });
}

applyThemeMode('dark');
const root = document.getElementById('VelnoraPOS');
if (root) createRoot(root).render(elsewhere ? <OpenElsewhere /> : <App />);
