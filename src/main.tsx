import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { applyThemeMode } from './app/theme.ts';
import { connectHost } from './platform/host.ts';
import { Notices } from './ui/Notices.tsx';
import './ui/tokens.css';

connectHost();
applyThemeMode('dark');
const root = document.getElementById('root');
if (root)
  createRoot(root).render(
    <StrictMode>
      <p>Kasse</p>
      <Notices />
    </StrictMode>,
  );
