import { useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { norvo } from '../../norvo.ts';

function LoginPage() {
  const [platform, setPlatform] = useState<string>();

  useEffect(() => {
    norvo.platform.getPlatform().then(setPlatform);
  }, []);

  return (
    <main>
      <h1>CorVane</h1>
      {platform && <p>Running on {platform}</p>}
    </main>
  );
}

const root = document.getElementById('root');
if (root) createRoot(root).render(<LoginPage />);
