import { useEffect, useState } from 'react';
import { useAuthStore } from './authStore.ts';
import { CodeView } from './login/CodeView.tsx';
import { EmailView } from './login/EmailView.tsx';
import { keepAskingForStaff } from './login/keepAskingForStaff.ts';
import { PinView } from './login/PinView.tsx';
import { QrView } from './login/QrView.tsx';
import { StaffView } from './login/StaffView.tsx';

type View = 'staff' | 'email' | 'qr' | { member: { id: string; name: string } } | { tempToken: string };

/** The ways in. Whoever signs in sets `isLoggedIn`, and the register takes this screen's place. */
export function LoginScreen() {
  // A register that knows no shop yet has nobody to choose from.
  const [view, setView] = useState<View>(() => (useAuthStore.getState().posLocationId ? 'staff' : 'email'));
  const [email, setEmail] = useState('');
  const [password, setPassword] = useState('');

  useEffect(() => keepAskingForStaff(), []);

  const toStaff = () => setView('staff');
  const toQr = () => setView('qr');
  const toEmail = () => setView('email');
  if (view === 'staff') return <StaffView onMember={(member) => setView({ member })} onQr={toQr} onEmail={toEmail} />;
  if (view === 'qr') return <QrView onBack={toStaff} />;
  if (view === 'email')
    return (
      <EmailView
        email={email}
        password={password}
        onEmail={setEmail}
        onPassword={setPassword}
        onSecondFactor={(tempToken) => setView({ tempToken })}
        onPin={toStaff}
        onQr={toQr}
      />
    );
  if ('member' in view) return <PinView member={view.member} onBack={toStaff} />;
  return <CodeView tempToken={view.tempToken} onBack={toEmail} />;
}
