/*
 * Runs Tailwind over the styles first, then adds vendor prefixes to its output.
 */
import autoprefixer from 'autoprefixer'
import tailwindcss from 'tailwindcss'

export default { plugins: [tailwindcss(), autoprefixer()] }
