import { createRoot } from 'react-dom/client';
import { App } from './app/App.tsx';
import { applyThemeMode } from './app/theme.ts';
import { connectHost } from './platform/host.ts';
import './ui/tokens.css';

connectHost();
applyThemeMode('dark');
const root = document.getElementById('VelnoraPOS');
if (root) createRoot(root).render(<App />);
