// What the app's charts need of the library. Loaded with the first chart.
import {
  ArcElement, BarController, BarElement, CategoryScale, Chart, DoughnutController, LinearScale, PieController, Tooltip,
} from 'chart.js';

Chart.register(ArcElement, BarController, BarElement, CategoryScale, DoughnutController, LinearScale, PieController, Tooltip);

export { Chart };
