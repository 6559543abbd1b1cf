import { createRoot } from 'react-dom/client'
import '#ui/global.css'

export function boot() {
  const root = document.getElementById('root')
  if (root) createRoot(root).render(<h1 className="text-title text-heading">Quorel</h1>)
}
