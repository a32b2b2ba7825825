import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { connectHost } from './platform/host.ts';

connectHost();
const root = document.getElementById('root');
if (root)
  createRoot(root).render(
    <StrictMode>
      <p>Kasse</p>
    </StrictMode>,
  );
